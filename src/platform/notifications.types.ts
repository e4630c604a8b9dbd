export type LocalNotification = {
  /** Replaces an open notification with the same id. The new one still makes its sound. */
  id: string;
  title: string;
  body: string;
  data: Record<string, unknown>;
  sound: boolean;
};

/** The device's own notifications. Any call may reject. */
export type Notifications = {
  isPermitted: () => Promise<boolean>;
  /**
   * Asks the user, unless they have allowed notifications or refused them for good. Returns whether
   * notifications are allowed.
   */
  requestPermission: () => Promise<boolean>;
  /** Creates the app's notification channel, on devices that have channels. */
  createChannel: () => Promise<void>;
  /** Returns the token with which the push service reaches this device. null in browsers. */
  getPushToken: (() => Promise<string>) | null;
  show: (notification: LocalNotification) => Promise<void>;
};
