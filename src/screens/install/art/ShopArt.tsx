/*
 * Draws a shop front with a striped awning, a till before it and a map pin above. The wall, door
 * and window come first, because the awning and the till partly cover the wall.
 */
import { Circle, Path, Rect } from "react-native-svg";
import { colors } from "../../../ui/theme";
import { Code, Device, Line, Scene, SHADE } from "./shapes";

/** The stripes of the shop's awning, from left to right. */
const STRIPES = [0, 1, 2, 3, 4, 5, 6];
/**
 * Seven stripes make 196 units, so the awning spans x 62 to 258 and juts out 8 units on both sides
 * of the wall. The arc radius of 14 in the stripe's path is half of this width and has to change
 * with it.
 */
const STRIPE_WIDTH = 28;

/** A drawing of a shop with its till, and a map pin above it. */
export function ShopArt({ height }: { height: number }) {
  // Stripe 2 starts at 62 + 28 * 2 = 118. Even stripes are orange, so with seven of them both ends
  // of the awning are orange.
  return (
    <Scene height={height}>
      <Rect x={70} y={84} width={180} height={128} rx={6} fill={colors.paleOrange} />
      <Rect x={70} y={196} width={180} height={16} fill={colors.navyTint} />
      <Rect x={86} y={128} width={50} height={84} rx={4} fill={colors.navy} />
      <Circle cx={127} cy={172} r={3} fill={colors.orange} />
      <Rect x={95} y={138} width={32} height={24} rx={3} fill={SHADE} />
      {STRIPES.map((stripe) => (
        <Path
          key={stripe}
          d={`M${62 + STRIPE_WIDTH * stripe} 70h${STRIPE_WIDTH}v32a14 14 0 0 1 -${STRIPE_WIDTH} 0z`}
          fill={stripe % 2 === 0 ? colors.orange : "#FFE3C6"}
        />
      ))}
      <Rect
        x={62}
        y={58}
        width={STRIPE_WIDTH * STRIPES.length}
        height={14}
        rx={4}
        fill={colors.navy}
      />
      <Device x={152} y={126} width={112} height={86}>
        <Code x={10} y={12} size={48} />
        <Line x={66} y={18} width={24} color={colors.navy} />
        <Line x={66} y={32} width={20} />
        <Rect x={66} y={46} width={24} height={12} rx={6} fill={colors.orange} />
      </Device>
      <Path
        d="M160 54c-12 -14 -18 -20 -18 -29a18 18 0 0 1 36 0c0 9 -6 15 -18 29z"
        fill={colors.orange}
      />
      <Circle cx={160} cy={25} r={7} fill={colors.white} />
    </Scene>
  );
}
