import { BackHandler } from "react-native";
import type { OnSystemBack } from "./systemBack.types";

export const onSystemBack: OnSystemBack = (listener) => {
  const subscription = BackHandler.addEventListener("hardwareBackPress", listener);
  return () => subscription.remove();
};
