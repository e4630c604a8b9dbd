import Svg, { Circle, Path, Rect } from "react-native-svg";
import { colors } from "../../ui/theme";

const CODE_SIZE = 11;
const CORNER_SIZE = 4;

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
        transform={`translate(83 43) scale(${154 / CODE_SIZE})`}
      />
    </Svg>
  );
}

/**
 * Returns the dark cells of the picture's code: three solid corners, and a pattern that looks
 * random.
 */
export function findDarkCells(): { row: number; column: number }[] {
  const cells = Array.from({ length: CODE_SIZE * CODE_SIZE }, (_, index) => ({
    row: Math.floor(index / CODE_SIZE),
    column: index % CODE_SIZE,
  }));
  return cells.filter(({ row, column }) => {
    const isTop = row < CORNER_SIZE;
    const isLeft = column < CORNER_SIZE;
    const isCorner =
      (isTop && isLeft) ||
      (isTop && column >= CODE_SIZE - CORNER_SIZE) ||
      (isLeft && row >= CODE_SIZE - CORNER_SIZE);
    return isCorner || (31 * row + 17 * column + 5) % 7 < 3;
  });
}
