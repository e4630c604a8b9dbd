/** Whether the app is in the foreground. If the device can't tell, the app counts as active. */
export type AppState = {
  isActive: () => boolean;
  /** Calls the listener at each change. Returns a function that ends this. */
  subscribe: (listener: (active: boolean) => void) => () => void;
};
