import { type DimensionValue, View } from "react-native";
import { colors, radius } from "./theme";

/** A grey box in place of a figure that is still loading. A zero would look like a result. */
export function LoadingPlaceholder({ width, height }: { width: DimensionValue; height: number }) {
  return <View style={{ width, height, borderRadius: radius.xs, backgroundColor: colors.line }} />;
}
