import { StyleSheet, View } from "react-native";
import Svg, { Path } from "react-native-svg";
import { colors } from "./theme";

const TOOTH = { width: 20, height: 4 };
const MAX_WIDTH = 1000;

const teeth = Array.from(
  { length: MAX_WIDTH / TOOTH.width },
  () => `l${TOOTH.width / 2} -${TOOTH.height} l${TOOTH.width / 2} ${TOOTH.height}`,
);
const path = `M0 ${TOOTH.height} ${teeth.join(" ")} Z`;

type TornEdgeProps = {
  color?: string;
  /** Turns the edge upside down: its teeth point downwards. */
  isLower?: boolean;
};

/** A zigzag edge like that of torn paper. It is used above a foot and on receipts. */
export function TornEdge({ color = colors.navy, isLower }: TornEdgeProps) {
  return (
    <View style={[styles.edge, isLower && styles.lower]}>
      <Svg width={MAX_WIDTH} height={TOOTH.height}>
        <Path d={path} fill={color} />
      </Svg>
    </View>
  );
}

const styles = StyleSheet.create({
  edge: { height: TOOTH.height, overflow: "hidden" },
  lower: { transform: [{ scaleY: -1 }] },
});
