/*
 * Draws a device with a large check mark, surrounded by coloured dots.
 */
import { Circle } from "react-native-svg";
import { colors } from "../../../ui/theme";
import { CheckMark, Device, Line, Scene } from "./shapes";

/**
 * Holds x, y and colour. The dots lie outside the device, which spans x 62 to 258 and y 52 to 202.
 * The x is also the React key, so no two dots may share it.
 */
const CONFETTI = [
  [46, 62, colors.orange],
  [72, 28, colors.green],
  [112, 18, colors.navyTint],
  [206, 20, colors.orange],
  [248, 34, colors.navy],
  [276, 70, colors.green],
  [34, 112, colors.navyTint],
  [286, 118, colors.orange],
] as const;

/** A drawing of a till that is ready to use. */
export function ReadyArt({ height }: { height: number }) {
  return (
    <Scene height={height}>
      {CONFETTI.map(([x, y, color]) => (
        <Circle key={x} cx={x} cy={y} r={5} fill={color} />
      ))}
      <Device x={62} y={52} width={196} height={150}>
        <CheckMark x={91} y={56} size={68} />
        <Line x={51} y={102} width={80} height={9} color={colors.navy} />
        <Line x={65} y={118} width={52} />
      </Device>
    </Scene>
  );
}
