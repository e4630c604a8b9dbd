/*
 * Draws a till with six menu tiles and an order beside them, and a printer with a receipt coming
 * out of it.
 */
import { Path, Rect } from "react-native-svg";
import { colors } from "../../../ui/theme";
import { Card, Device, Line, Scene, SHADE } from "./shapes";

/** A drawing of a till with its menu and its printer. */
export function TillArt({ height }: { height: number }) {
  // Tile 4 gets x 10 + 36 * 1 = 46 and y 66, in the second row. The order of the shapes matters:
  // the till hides the top of its stand, and the printer, drawn after the receipt, hides the
  // paper's lower end, so that it seems to come out of the slot.
  return (
    <Scene height={height}>
      <Path d="M112 176h44l10 32h-64z" fill={colors.navy} />
      <Device x={40} y={44} width={188} height={140}>
        {[0, 1, 2, 3, 4, 5].map((dish) => (
          <Rect
            key={dish}
            x={10 + 36 * (dish % 3)}
            y={dish < 3 ? 12 : 66}
            width={30}
            height={46}
            rx={6}
            fill={dish === 1 ? colors.orange : SHADE}
          />
        ))}
        <Line x={124} y={16} width={40} color={colors.navy} />
        <Line x={124} y={32} width={34} />
        <Line x={124} y={46} width={40} />
        <Line x={124} y={60} width={28} />
        <Rect x={124} y={92} width={32} height={16} rx={8} fill={colors.orange} />
      </Device>
      <Card x={222} y={92} width={52} height={78}>
        <Line x={10} y={14} width={32} color={colors.navy} />
        <Line x={10} y={28} width={24} />
        <Line x={10} y={40} width={32} />
      </Card>
      <Rect x={206} y={150} width={84} height={58} rx={10} fill={colors.navyDark} />
      <Rect x={216} y={146} width={64} height={8} rx={4} fill={colors.navy} />
      <Rect x={262} y={182} width={16} height={8} rx={4} fill={colors.green} />
    </Scene>
  );
}
