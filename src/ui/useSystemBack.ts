import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useEffectEvent } from "react";
import { onSystemBack } from "../platform/systemBack";

/**
 * Calls `back` when the user presses the system's Back while the screen is focused and no dialog is
 * open. If `back` returns `false`, the app also goes back as usual.
 */
export function useSystemBack(back: () => unknown): void {
  const handleSystemBack = useEffectEvent(back);
  useFocusEffect(useCallback(() => onSystemBack(() => handleSystemBack() !== false), []));
}
