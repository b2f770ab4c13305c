/**
 * Adds a listener for the system's back button. The newest is asked first; one that returns true has handled the
 * press. Returns the function that removes it.
 */
export type OnBackButton = (listener: () => boolean) => () => void;
