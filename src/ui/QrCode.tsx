import { useMemo } from "react";
import Svg, { Path, Rect } from "react-native-svg";
import { toQR } from "toqr";
import { colors } from "./theme";

/** Light cells around the code, without which cameras don't find it. */
const MARGIN = 2;

export function QrCode({ text, size, label }: { text: string; size: number; label: string }) {
  const { side, cells } = useMemo(() => drawCells(text), [text]);
  return (
    <Svg
      accessible
      accessibilityRole="image"
      accessibilityLabel={label}
      width={size}
      height={size}
      viewBox={`${-MARGIN} ${-MARGIN} ${side + 2 * MARGIN} ${side + 2 * MARGIN}`}
    >
      <Rect
        x={-MARGIN}
        y={-MARGIN}
        width={side + 2 * MARGIN}
        height={side + 2 * MARGIN}
        fill={colors.white}
      />
      <Path d={cells} fill={colors.text} />
    </Svg>
  );
}

function drawCells(text: string): { side: number; cells: string } {
  const dark = toQR(text);
  const side = Math.sqrt(dark.length);
  const squares = Array.from(dark, (isDark, index) =>
    isDark ? `M${index % side} ${Math.floor(index / side)}h1v1h-1z` : "",
  );
  return { side, cells: squares.join("") };
}
