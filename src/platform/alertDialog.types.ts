export type AlertButton = {
  text?: string;
  style?: "default" | "cancel" | "destructive";
  onPress?: () => void;
};

/** `cancelable`: the system's back closes it, and calls `onDismiss`. */
export type AlertOptions = { cancelable?: boolean; onDismiss?: () => void };

export type ShowAlertDialog = (
  title: string,
  message?: string,
  buttons?: AlertButton[],
  options?: AlertOptions,
) => void;
