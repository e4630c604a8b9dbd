export type AlertButton = {
  text?: string;
  style?: "default" | "cancel" | "destructive";
  onPress?: () => void;
};

export type AlertOptions = { cancelable?: boolean };

/** A dialog that asks one thing. */
export type AlertContent = {
  title: string;
  message: string;
  buttons: AlertButton[];
  cancelable: boolean;
};

/** Shows it, and calls once when somebody has answered or dismissed it: until then, no other may be shown. */
export type ShowAlertDialog = (alert: AlertContent, onClosed: () => void) => void;
