import { type DimensionValue, View } from "react-native";
import { colors, radius } from "./theme";

/** Holds the place of a figure that isn't there yet: no zero may look like a result. */
export function Placeholder({ width, height }: { width: DimensionValue; height: number }) {
  return <View style={{ width, height, borderRadius: radius.xs, backgroundColor: colors.line }} />;
}
