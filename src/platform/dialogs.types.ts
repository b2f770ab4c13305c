export type AlertButton = {
  text: string;
  style?: 'default' | 'cancel' | 'destructive';
  onPress?: () => void;
};

export type AlertOptions = {
  /** Whether the back button or a touch beside the dialog closes it (default true). */
  cancelable?: boolean;
  onDismiss?: () => void;
};

/** The system's alert dialog. Without buttons it has one, "OK". */
export type ShowAlert = (title: string, message?: string, buttons?: AlertButton[], options?: AlertOptions) => void;
