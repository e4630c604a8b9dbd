import Svg, { Ellipse, Path } from "react-native-svg";
import { colors } from "./theme";

/** The app's logo, a drum. `onNavy`: in colours for a navy background. */
export function BrandLogo({ width, onNavy = false }: { width: number; onNavy?: boolean }) {
  return (
    <Svg width={width} height={width * 0.9} viewBox="192 256 640 576">
      <Path
        fill={onNavy ? colors.white : colors.navy}
        d="M205 389 L248 710 A264 99 0 0 0 776 710 L820 389 A308 119 0 0 1 205 389 Z"
      />
      <Ellipse cx={512} cy={389} rx={308} ry={119} fill={colors.orange} />
      <Ellipse cx={512} cy={380} rx={249} ry={86} fill="#FFE3C6" />
      <Path
        fill="none"
        stroke={colors.orange}
        strokeWidth={28}
        strokeLinecap="round"
        strokeLinejoin="round"
        d="M237 520 L322 752 L421 548 L512 794 L601 548 L701 752 L787 520"
      />
    </Svg>
  );
}
