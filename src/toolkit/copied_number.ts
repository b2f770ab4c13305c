/**
 * A number or code as it looks: address books and messengers put invisible marks around one that is copied, and write it
 * with blanks and dashes that no keyboard has.
 */
export const asItLooks = (text: string): string =>
  text
    .replace(/[\u00ad\u200b-\u200f\u202a-\u202e\u2060-\u206f]/g, '')
    .replace(/\s/g, ' ')
    .replace(/[\u2010-\u2015\u2212]/g, '-')
    .trim();

/** The same without the blanks, brackets and dashes that only make it readable. */
export const bareNumber = (text: string): string => asItLooks(text).replace(/[ ()-]/g, '');
