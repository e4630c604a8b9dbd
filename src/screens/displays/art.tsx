/** Pictures for the promotions. Each fills the surrounding view. */

import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import Svg, { Circle, Ellipse, Path } from "react-native-svg";
import { BrandLogo } from "../../ui/BrandLogo";
import { colors } from "../../ui/theme";
import { useWallLayout } from "./useWallLayout";

/**
 * Lies under the cup and the bag, as `Scene` draws it before its children.
 */
const SHADOW = "#FDE1C6";
const COFFEE = "#8B5A2B";

/**
 * Children draw in a space of 768 by 440, whatever the size of the view. `meet` scales it evenly
 * until all of it fits and centres it, so nothing is cut off or distorted.
 */
function Scene({ children }: { children: ReactNode }) {
  return (
    <Svg
      aria-hidden
      width="100%"
      height="100%"
      viewBox="0 0 768 440"
      preserveAspectRatio="xMidYMid meet"
    >
      <Ellipse cx={384} cy={376} rx={190} ry={18} fill={SHADOW} />
      {children}
    </Svg>
  );
}

/**
 * A line of steam from (x, y) to a point 58 below it. `wave(334, 64)` ends at y = 122, just above
 * the cup, whose rim starts at 168 - 26 = 142.
 */
const wave = (x: number, y: number) => `M${x} ${y}c-18 22 16 34 0 58`;

/** The app's logo. */
export function BrandArt() {
  // The logo has a width of its own, 115 at a scale of 0.5, so the view around it does the
  // centring.
  return (
    <View style={styles.middle}>
      <BrandLogo width={230 * useWallLayout().scale} />
    </View>
  );
}

export function CupArt() {
  // Later shapes cover earlier ones. The handle is a full circle, and the cup's body must follow
  // it to hide its left part.
  return (
    <Scene>
      <Circle cx={520} cy={241} r={54} fill="none" stroke={colors.navy} strokeWidth={23} />
      <Path
        d="M256 168V262a104 104 0 0 0 104 104h48a104 104 0 0 0 104 -104V168z"
        fill={colors.navy}
      />
      <Ellipse cx={384} cy={168} rx={128} ry={26} fill={colors.navyTint} />
      <Ellipse cx={384} cy={168} rx={108} ry={16} fill={COFFEE} />
      <Path
        d={[wave(334, 64), wave(384, 46), wave(434, 64)].join("")}
        fill="none"
        stroke={colors.orange}
        strokeWidth={12}
        strokeLinecap="round"
      />
    </Scene>
  );
}

/** A shopping bag. */
export function BagArt() {
  // The handle's ends reach down to y = 150, behind the bag, which starts at 134. The bag
  // therefore has to be drawn after the handle, and the tick last.
  return (
    <Scene>
      <Path
        d="M326 150V112a58 58 0 0 1 116 0v38"
        fill="none"
        stroke={colors.orange}
        strokeWidth={14}
        strokeLinecap="round"
      />
      <Path
        d="M268 134H500L522 354a12 12 0 0 1 -12 12H258a12 12 0 0 1 -12 -12z"
        fill={colors.navy}
      />
      <Path d="M268 134H500L504 172H264z" fill={colors.navyDark} />
      <Path
        d="M336 262l34 34l64 -68"
        fill="none"
        stroke={colors.white}
        strokeWidth={20}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </Scene>
  );
}

const styles = StyleSheet.create({
  middle: { flex: 1, alignItems: "center", justifyContent: "center" },
});
