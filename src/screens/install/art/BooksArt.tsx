/*
 * Draws a device with four entries of a cash book and two piles of coins in front of it. The
 * entries come from a table of bar widths, and `isIncome` decides both the colour and the
 * direction of the arrow.
 */
import { Circle, G, Path } from "react-native-svg";
import { colors } from "../../../ui/theme";
import { Coins, Device, Line, Scene } from "./shapes";

/**
 * `words` and `amount` are the widths of an entry's two bars. `words` is also the React key, so it
 * must differ between entries.
 */
const ENTRIES = [
  { words: 74, amount: 34, isIncome: true },
  { words: 56, amount: 26, isIncome: false },
  { words: 82, amount: 38, isIncome: true },
  { words: 62, amount: 22, isIncome: true },
];

/** A drawing of a list with income and expenses. */
export function BooksArt({ height }: { height: number }) {
  // Entry 2 is moved down to 48 + 27 * 2 = 102. The amounts are aligned on the right: a width of
  // 38 starts at 170 - 38 = 132 and ends at 170.
  return (
    <Scene height={height}>
      <Device x={48} y={38} width={216} height={168}>
        <Line x={16} y={16} width={62} height={9} color={colors.navy} />
        {ENTRIES.map(({ words, amount, isIncome }, index) => (
          <G key={words} transform={`translate(16 ${48 + 27 * index})`}>
            <Circle r={8} cx={8} fill={isIncome ? colors.green : colors.red} />
            <Path
              d={isIncome ? "M8 4v8M4.5 8.5L8 12L11.5 8.5" : "M8 12V4M4.5 7.5L8 4L11.5 7.5"}
              transform="translate(0 -8)"
              fill="none"
              stroke={colors.white}
              strokeWidth={2}
              strokeLinecap="round"
              strokeLinejoin="round"
            />
            <Line x={26} y={-3} width={words} />
            <Line
              x={170 - amount}
              y={-3}
              width={amount}
              color={isIncome ? colors.green : colors.red}
            />
          </G>
        ))}
      </Device>
      <Coins x={242} y={202} count={3} />
      <Coins x={276} y={206} count={5} />
    </Scene>
  );
}
