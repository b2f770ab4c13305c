/** Where the marketplace can sell. */
export const serviceCountryChoices = ['TJ', 'UZ', 'RU'];

/** The marketplace doesn't run in the United States, though people from there may use it elsewhere. */
export const serviceCountryAvailable = (code: string | null | undefined): code is string =>
  Boolean(code) && code !== 'US';
