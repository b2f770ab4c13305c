import { createContext } from 'react';

/** True around a form while its write runs: a field that has the focus would take letters that the write doesn't carry. */
export const FieldsLocked = createContext(false);
