import { StyleSheet, View } from "react-native";
import Svg, { Path } from "react-native-svg";
import { colors } from "./theme";

const TOOTH = { width: 20, height: 4 };
const WIDEST = 1000;

const teeth = Array.from(
  { length: WIDEST / TOOTH.width },
  () => `l${TOOTH.width / 2} -${TOOTH.height} l${TOOTH.width / 2} ${TOOTH.height}`,
);
const path = `M0 ${TOOTH.height} ${teeth.join(" ")} Z`;

/** Where a bill was torn off: the upper edge of the foot below it. */
export function TornEdge() {
  return (
    <View style={styles.edge}>
      <Svg width={WIDEST} height={TOOTH.height}>
        <Path d={path} fill={colors.navy} />
      </Svg>
    </View>
  );
}

const styles = StyleSheet.create({
  edge: { height: TOOTH.height, overflow: "hidden" },
});
