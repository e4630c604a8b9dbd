export type LocalNotification = {
  title: string;
  body: string;
  data: Record<string, unknown>;
  sound: boolean;
};

/** The device's own notifications. Any call may fail. */
export type Notifications = {
  isPermitted: () => Promise<boolean>;
  /** Asks the user, unless the device knows their answer. */
  requestPermission: () => Promise<boolean>;
  /** Where the device groups notifications, the group of this app's own. */
  createChannel: () => Promise<void>;
  /** The address of this device for the push service; null where no such service reaches the app. */
  getPushToken: (() => Promise<string>) | null;
  show: (notification: LocalNotification) => Promise<void>;
};
