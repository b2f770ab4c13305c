import { createContext } from 'react';

/** True around a page that has just changed: its buttons take no touch, which was meant for what stood there before. */
export const ButtonsUnseen = createContext(false);
