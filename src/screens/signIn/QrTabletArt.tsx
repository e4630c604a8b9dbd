import Svg, { Circle, Path, Rect } from "react-native-svg";
import { colors } from "../../ui/theme";

const SIDE = 11;
const CORNER = 4;

/** A picture of a till that shows a QR code. The code can't be scanned. */
export function QrTabletArt({ width }: { width: number }) {
  const cells = findDarkCells().map(({ row, column }) => `M${column} ${row}h1v1h-1z`);
  return (
    <Svg width={width} height={width * 0.75} viewBox="0 0 320 240">
      <Rect width={320} height={240} rx={22} fill={colors.navyDark} />
      <Rect x={14} y={14} width={292} height={212} rx={12} fill={colors.white} />
      <Circle cx={7} cy={120} r={2.5} fill={colors.navyTint} />
      <Path
        d={cells.join("")}
        fill={colors.navy}
        transform={`translate(83 43) scale(${154 / SIDE})`}
      />
    </Svg>
  );
}

/**
 * Returns the dark cells of the picture's code: three solid corners, and a pattern that looks
 * random.
 */
export function findDarkCells(): { row: number; column: number }[] {
  const cells = Array.from({ length: SIDE * SIDE }, (_, index) => ({
    row: Math.floor(index / SIDE),
    column: index % SIDE,
  }));
  return cells.filter(({ row, column }) => {
    const isTop = row < CORNER;
    const isLeft = column < CORNER;
    const isCorner =
      (isTop && isLeft) || (isTop && column >= SIDE - CORNER) || (isLeft && row >= SIDE - CORNER);
    return isCorner || (31 * row + 17 * column + 5) % 7 < 3;
  });
}
