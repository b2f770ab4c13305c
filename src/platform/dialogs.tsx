import { Alert } from 'react-native';

import type { ShowAlert } from './dialogs.types';

export const showAlert: ShowAlert = (title, message, buttons, options) =>
  Alert.alert(title, message, buttons, { cancelable: true, ...options });

/** The system draws the dialogs itself. */
export const DialogHost = () => null;
