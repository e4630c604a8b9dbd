export type AlertButton = {
  text?: string;
  style?: "default" | "cancel" | "destructive";
  onPress?: () => void;
};

export type AlertOptions = { cancelable?: boolean };

export type AlertContent = {
  title: string;
  message: string;
  buttons: AlertButton[];
  cancelable: boolean;
};

/**
 * Shows a dialog. Calls `onClosed` once, when the user has answered or dismissed it. Don't show
 * another dialog before that.
 */
export type ShowSystemAlert = (alert: AlertContent, onClosed: () => void) => void;
