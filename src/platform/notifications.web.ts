import type { Notifications } from "./notifications.types";

export const notifications: Notifications = {
  isPermitted: async () => Notification.permission === "granted",
  requestPermission: async () => (await Notification.requestPermission()) === "granted",
  createChannel: async () => {},
  getPushToken: null,
  show: async ({ title, sound, ...options }) => {
    new Notification(title, { ...options, silent: !sound });
  },
};
