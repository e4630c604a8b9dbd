/** Whether somebody can see the app right now. A device that can't tell counts as showing it. */
export type AppState = {
  isActive: () => boolean;
  /** The listener hears every change. */
  subscribe: (listener: (active: boolean) => void) => () => void;
};
