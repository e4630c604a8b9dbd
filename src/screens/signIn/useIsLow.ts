import { useWindowDimensions } from "react-native";

/** Too low for the whole form with an error in it. */
export function useIsLow(): boolean {
  return useWindowDimensions().height < 700;
}
