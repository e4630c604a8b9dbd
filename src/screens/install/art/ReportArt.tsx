/*
 * Draws a phone with a bar chart, and two cards that overlap its edges: a ring chart on the left
 * and a rising line on the right. The cards come after the phone so that they lie on top of it.
 */
import { Circle, Path, Rect } from "react-native-svg";
import { colors } from "../../../ui/theme";
import { Card, Device, Line, Scene, SHADE } from "./shapes";

/**
 * Bar heights in drawing units. They are also the React keys, so they must differ.
 */
const DAYS = [34, 52, 44, 70, 58];
const BEST_DAY = Math.max(...DAYS);

/** A drawing of the week's sales on the owner's phone. */
export function ReportArt({ height }: { height: number }) {
  // The bars stand on y 132: the best day, 70 high, starts at 132 - 70 = 62. In the ring, the navy
  // and the orange arc both start at the top, so the orange one has to be drawn last to cover the
  // beginning of the navy one.
  return (
    <Scene height={height}>
      <Device x={108} y={16} width={104} height={196}>
        <Line x={12} y={16} width={34} />
        <Line x={12} y={28} width={58} height={10} color={colors.navy} />
        {DAYS.map((sales, day) => (
          <Rect
            key={sales}
            x={12 + 14 * day}
            y={132 - sales}
            width={9}
            height={sales}
            rx={3}
            fill={sales === BEST_DAY ? colors.orange : colors.navyTint}
          />
        ))}
        <Line x={12} y={146} width={66} />
        <Line x={12} y={158} width={44} />
      </Device>
      <Card x={42} y={112} width={82} height={72}>
        <Circle cx={41} cy={36} r={20} fill="none" stroke={SHADE} strokeWidth={11} />
        <Path d="M41 16a20 20 0 1 1 -19 26" fill="none" stroke={colors.navy} strokeWidth={11} />
        <Path d="M41 16a20 20 0 0 1 17.3 30" fill="none" stroke={colors.orange} strokeWidth={11} />
      </Card>
      <Card x={190} y={52} width={92} height={62}>
        <Path
          d="M12 46 L32 32 L48 38 L76 16"
          fill="none"
          stroke={colors.green}
          strokeWidth={5}
          strokeLinecap="round"
          strokeLinejoin="round"
        />
        <Path
          d="M63 14H78V29"
          fill="none"
          stroke={colors.green}
          strokeWidth={5}
          strokeLinecap="round"
          strokeLinejoin="round"
        />
      </Card>
    </Scene>
  );
}
