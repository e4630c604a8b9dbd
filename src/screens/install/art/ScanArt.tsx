/*
 * Draws a QR code card on a stand, two signal arcs, and a phone with a check mark.
 */
import { Path, Rect } from "react-native-svg";
import { colors } from "../../../ui/theme";
import { Card, CheckMark, Code, Device, Line, Scene } from "./shapes";

/** A drawing of a phone that has paid with the QR code on the counter. */
export function ScanArt({ height }: { height: number }) {
  // The stand comes first, so the card, which ends at y 198, covers its top at 194. The arcs fill
  // the gap between the card's right edge at x 154 and the phone at 190. The check mark's x of 38
  // is half of the phone's 76-unit screen.
  return (
    <Scene height={height}>
      <Path d="M64 194h76l10 18H54z" fill={colors.navy} />
      <Card x={50} y={66} width={104} height={132}>
        <Path d="M0 24V10a10 10 0 0 1 10 -10H94a10 10 0 0 1 10 10V24z" fill={colors.orange} />
        <Line x={26} y={9} width={52} color={colors.white} />
        <Code x={19} y={38} size={66} />
        <Line x={30} y={114} width={44} />
      </Card>
      <Path
        d="M166 108a22 22 0 0 1 0 32M174 98a36 36 0 0 1 0 52"
        fill="none"
        stroke={colors.orange}
        strokeWidth={4}
        strokeLinecap="round"
      />
      <Device x={190} y={38} width={90} height={172}>
        <CheckMark x={38} y={46} size={44} />
        <Line x={18} y={80} width={40} height={8} color={colors.navy} />
        <Line x={12} y={96} width={52} />
        <Line x={20} y={108} width={36} />
        <Rect x={10} y={128} width={56} height={18} rx={9} fill={colors.orange} />
      </Device>
    </Scene>
  );
}
