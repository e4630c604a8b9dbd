import type { Notifications } from "./notifications.types";

const openNotifications = new Map<string, Notification>();

export const notifications: Notifications = {
  isPermitted: async () => Notification.permission === "granted",
  requestPermission: async () => (await Notification.requestPermission()) === "granted",
  createChannel: async () => {},
  getPushToken: null,
  show: async ({ id, title, sound, ...options }) => {
    openNotifications.get(id)?.close();
    openNotifications.set(id, new Notification(title, { ...options, silent: !sound }));
  },
};
