import { activateKeepAwakeAsync, deactivateKeepAwake } from "expo-keep-awake";
import type { StayAwake } from "./keepAwake.types";

const ignore = () => {};

export const stayAwake: StayAwake = (name) => {
  const activated = activateKeepAwakeAsync(name).catch(ignore);
  return () => void activated.then(() => deactivateKeepAwake(name)).catch(ignore);
};
