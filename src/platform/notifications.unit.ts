import type { LocalNotification, Notifications } from "./notifications.types";

/** Lets a test answer for the user, and records what the device has done. */
type UnitNotifications = {
  permitted: boolean;
  /** The user's answer when the app asks for permission. */
  willPermit: boolean;
  timesAsked: number;
  hasChannel: boolean;
  pushToken: string;
  shown: LocalNotification[];
};

const createInitialState = (): UnitNotifications => ({
  permitted: false,
  willPermit: true,
  timesAsked: 0,
  hasChannel: false,
  pushToken: "unit-push-token",
  shown: [],
});

export const unitNotifications = createInitialState();

export function resetUnitNotifications(): void {
  Object.assign(unitNotifications, createInitialState());
}

export const notifications: Notifications = {
  isPermitted: async () => unitNotifications.permitted,
  requestPermission: async () => {
    unitNotifications.timesAsked += 1;
    unitNotifications.permitted = unitNotifications.willPermit;
    return unitNotifications.permitted;
  },
  createChannel: async () => {
    unitNotifications.hasChannel = true;
  },
  getPushToken: async () => unitNotifications.pushToken,
  show: async (notification) => {
    unitNotifications.shown.push(notification);
  },
};
