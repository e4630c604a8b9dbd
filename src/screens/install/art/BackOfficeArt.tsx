/*
 * Draws a browser window with a card in front of it that holds the QR code, and on a wide scene
 * also an arrow to a device with a check mark. Shapes that come later in the markup cover earlier
 * ones, so the card has to follow the window.
 */
import { Path, Rect } from "react-native-svg";
import { colors } from "../../../ui/theme";
import { BrowserWindow, Card, CheckMark, Code, Device, Line, Scene, SHADE } from "./shapes";

/**
 * A drawing of a terminal's QR code in the back office. With `isWide`, also of the till that has
 * scanned it.
 */
export function BackOfficeArt({ height, isWide }: { height: number; isWide?: boolean }) {
  // `isWide` has to reach `Scene` too: it widens the view box from 320 to 560 units, and the
  // device, which spans x 360 to 524, would otherwise lie outside it. Positions within the window
  // count from below its 16-unit bar.
  return (
    <Scene height={height} isWide={isWide}>
      <BrowserWindow x={40} y={32} width={240} height={172}>
        <Rect width={56} height={146} fill={SHADE} />
        {[16, 34, 52, 70].map((y) => (
          <Line key={y} x={10} y={y} width={36} color={y === 34 ? colors.orange : colors.white} />
        ))}
        {[20, 52, 84, 116].map((y) => (
          <Line key={y} x={72} y={y} width={y === 52 ? 66 : 50} height={8} />
        ))}
      </BrowserWindow>
      <Card x={166} y={72} width={100} height={118}>
        <Code x={18} y={16} size={64} />
        <Line x={26} y={92} width={48} height={9} color={colors.navy} />
      </Card>
      {isWide ? (
        <>
          <Path
            d="M296 128h44M330 116l12 12l-12 12"
            fill="none"
            stroke={colors.orange}
            strokeWidth={6}
            strokeLinecap="round"
            strokeLinejoin="round"
          />
          <Device x={360} y={62} width={164} height={126}>
            <Code x={20} y={30} size={52} />
            <CheckMark x={111} y={44} size={34} />
            <Line x={90} y={74} width={42} />
          </Device>
        </>
      ) : null}
    </Scene>
  );
}
