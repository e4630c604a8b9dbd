/*
 * Draws a small browser page for a step number, and the menu button that can also stand within a
 * text. The page's frame is the same for the four numbers, and only the contents looked up in
 * `pageContents` differ. The menu icon is shared, so the button in the text looks like the one on
 * page 2.
 */
import Svg, { Circle, G, Path, Rect } from "react-native-svg";
import { colors } from "../../../ui/theme";
import { BrowserWindow, Code, Line, SHADE } from "./shapes";

export type PageNumber = 1 | 2 | 3 | 4;

/**
 * A drawing of the back office's page at step `number` of the QR code help. The part to tap is
 * orange.
 */
export function BackOfficePage({ number }: { number: PageNumber }) {
  return (
    <Svg aria-hidden width="100%" height="100%" viewBox="0 0 160 100">
      <Rect width={160} height={100} fill={colors.paleBlue} />
      <BrowserWindow x={14} y={10} width={132} height={82}>
        {pageContents[number]}
      </BrowserWindow>
    </Svg>
  );
}

/**
 * Drawn from the origin in an 18-unit square. Page 2 moves it into place with a transform, while
 * `MenuButtonMark` uses the square as its whole view box and enlarges it to 24. It has to stay
 * above `pageContents`, which uses it as soon as the module loads.
 */
const menuIcon = (
  <>
    <Rect width={18} height={18} rx={4} fill={colors.orange} />
    <Path
      d="M4.5 5.5h9M4.5 9h9M4.5 12.5h9"
      stroke={colors.white}
      strokeWidth={1.8}
      strokeLinecap="round"
    />
  </>
);

/** The back office's menu button, to be shown within a text. */
export function MenuButtonMark() {
  return (
    <Svg aria-hidden width={24} height={24} viewBox="0 0 18 18">
      {menuIcon}
    </Svg>
  );
}

/**
 * Positions count from below the window's bar, which leaves 66 of its 82 units of height. On page
 * 3, tile 4 gets x 9 + 40 * 1 = 49 and y 37, right below the orange tile 1.
 */
const pageContents = {
  1: (
    <>
      <Rect x={36} y={8} width={60} height={12} rx={4} fill={SHADE} />
      <Rect x={36} y={25} width={60} height={12} rx={4} fill={SHADE} />
      <Rect x={36} y={43} width={60} height={13} rx={6} fill={colors.orange} />
    </>
  ),
  2: (
    <>
      <G transform="translate(8 7)">{menuIcon}</G>
      <Line x={34} y={12} width={48} color={colors.navy} />
      <Line x={10} y={34} width={110} />
      <Line x={10} y={47} width={84} />
    </>
  ),
  3: (
    <>
      {[0, 1, 2, 3, 4, 5].map((tile) => (
        <Rect
          key={tile}
          x={9 + 40 * (tile % 3)}
          y={tile < 3 ? 8 : 37}
          width={34}
          height={23}
          rx={4}
          fill={tile === 1 ? colors.orange : SHADE}
        />
      ))}
      <Line x={56} y={17} width={20} color={colors.white} />
    </>
  ),
  4: (
    <>
      {[0, 1, 2].map((branch) => (
        <G key={branch} transform={`translate(9 ${6 + 19 * branch})`}>
          <Circle cx={7} cy={8} r={5} fill={SHADE} />
          <Line x={18} y={5} width={branch === 1 ? 58 : 46} />
        </G>
      ))}
      <Rect x={93} y={17} width={28} height={28} rx={5} fill={colors.orange} />
      <Rect x={96} y={20} width={22} height={22} rx={2} fill={colors.white} />
      <Code x={98} y={22} size={18} />
    </>
  ),
} as const;
