import { useWindowDimensions } from "react-native";
import { useIsWide } from "../../ui/theme";

const DRAWN_FOR = { long: 1280, short: 800 };
/** Below it stand phones, which nobody reads from afar. */
const SMALLEST_TABLET = 0.6;

/** How a screen on a wall is laid out, which is drawn for a large tablet. */
export function useWall() {
  const { width, height } = useWindowDimensions();
  const wide = useIsWide();
  const isUpright = !wide || height > width;
  const { long, short } = DRAWN_FOR;
  const drawn = isUpright ? { width: short, height: long } : { width: long, height: short };
  const scale = Math.min(1, width / drawn.width, height / drawn.height);
  return {
    /** What stands beside each other on a tablet on its side stands below each other. */
    isUpright,
    isTablet: wide && scale >= SMALLEST_TABLET,
    /** By how much less the sizes of a large tablet are. */
    scale,
    /** Nothing is smaller than on a phone. */
    size: (tablet: number, phone: number) => (wide ? Math.max(phone, tablet * scale) : phone),
  };
}
