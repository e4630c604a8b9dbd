import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useEffectEvent } from "react";
import { onSystemBack } from "../platform/systemBack";

/** While the screen is in front, the device's own way back does this. With `false` it goes its usual way as well. */
export function useSystemBack(back: () => unknown): void {
  const backBySystem = useEffectEvent(back);
  useFocusEffect(useCallback(() => onSystemBack(() => backBySystem() !== false), []));
}
