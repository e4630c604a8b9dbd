import {
  AndroidImportance,
  getDevicePushTokenAsync,
  getPermissionsAsync,
  requestPermissionsAsync,
  scheduleNotificationAsync,
  setNotificationChannelAsync,
  setNotificationHandler,
} from "expo-notifications";
import type { Notifications } from "./notifications.types";

const CHANNEL = "transaksi";

// Without this, Android shows no notification while the app is open.
setNotificationHandler({
  handleNotification: async () => ({
    shouldShowBanner: true,
    shouldShowList: true,
    shouldPlaySound: true,
    shouldSetBadge: false,
  }),
});

export const notifications: Notifications = {
  isPermitted: async () => (await getPermissionsAsync()).granted,
  requestPermission: async () => (await requestPermissionsAsync()).granted,
  createChannel: async () => {
    const importance = AndroidImportance.HIGH;
    await setNotificationChannelAsync(CHANNEL, { name: "Transaksi", importance });
  },
  getPushToken: async () => String((await getDevicePushTokenAsync()).data),
  show: async ({ id, sound, ...content }) => {
    await scheduleNotificationAsync({
      identifier: id,
      content: { ...content, sound: sound && "default" },
      // Without a time, the notification is shown at once.
      trigger: { channelId: CHANNEL },
    });
  },
};
