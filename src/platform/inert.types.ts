/** The props of a view that neither a screen reader nor a keyboard may enter. */
export type InertWhen = (inert: boolean) => { 'aria-hidden': boolean };
