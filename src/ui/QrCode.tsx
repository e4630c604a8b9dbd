import { useMemo } from "react";
import Svg, { Path, Rect } from "react-native-svg";
import { toQR } from "toqr";
import { colors } from "./theme";

/** The white border around the code, in cells. Cameras don't find the code without it. */
const MARGIN = 2;

type QrCodeProps = {
  text: string;
  /** "100%" fills the surrounding view. */
  size: number | "100%";
  label: string;
};

export function QrCode({ text, ...look }: QrCodeProps) {
  return <QrCells {...look} dark={useMemo(() => toQR(text), [text])} />;
}

type QrCellsProps = Omit<QrCodeProps, "text"> & {
  /** Whether each cell is dark, row by row. */
  dark: ArrayLike<number | boolean>;
};

export function QrCells({ dark, size, label }: QrCellsProps) {
  const side = Math.sqrt(dark.length);
  const cells = useMemo(() => drawCells(dark, side), [dark, side]);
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

function drawCells(dark: ArrayLike<number | boolean>, side: number): string {
  const squares = Array.from(dark, (isDark, index) =>
    isDark ? `M${index % side} ${Math.floor(index / side)}h1v1h-1z` : "",
  );
  return squares.join("");
}
