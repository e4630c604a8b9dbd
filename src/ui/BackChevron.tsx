import { View } from "react-native";

/** An arrow to the left, drawn from two bars that meet at its tip. */
export function BackChevron({ color = "#FFFFFF", size = 24 }: { color?: string; size?: number }) {
  const length = 0.52 * size;
  const thickness = Math.max(2.5, 0.12 * size);
  const half = length / 2;
  const diagonal = half * Math.SQRT1_2;
  const renderBar = (centre: number, turn: string) => (
    <View
      style={{
        position: "absolute",
        left: 0.46 * size + diagonal - half,
        top: centre - thickness / 2,
        width: length,
        height: thickness,
        borderRadius: thickness / 2,
        backgroundColor: color,
        transform: [{ rotate: turn }],
      }}
    />
  );
  return (
    <View style={{ width: size, height: size }}>
      {renderBar(size / 2 - diagonal, "-45deg")}
      {renderBar(size / 2 + diagonal, "45deg")}
    </View>
  );
}
