import { useWindowDimensions } from "react-native";
import { useIsWide } from "../../ui/theme";

/** The size of the large tablet for which the wall screens are designed. */
const DESIGN_SIZE = { long: 1280, short: 800 };
/** Below this scale, the device counts as a phone, which nobody reads from a distance. */
const MIN_TABLET_SCALE = 0.6;

/**
 * Returns how to lay out and scale a screen that hangs on a wall. Such screens are designed for a
 * large tablet.
 */
export function useWallLayout() {
  const { width, height } = useWindowDimensions();
  const wide = useIsWide();
  const isUpright = !wide || height > width;
  const { long, short } = DESIGN_SIZE;
  const designSize = isUpright ? { width: short, height: long } : { width: long, height: short };
  const scale = Math.min(1, width / designSize.width, height / designSize.height);
  return {
    /**
     * Whether the parts of the screen are below each other instead of side by side. True in
     * portrait and in narrow windows.
     */
    isUpright,
    isTablet: wide && scale >= MIN_TABLET_SCALE,
    /** The factor by which everything is smaller than on a large tablet; at most 1. */
    scale,
    /**
     * Returns the size for this screen: `phone` on phones, else `tablet` times `scale`, but at
     * least `phone`.
     */
    size: (tablet: number, phone: number) => (wide ? Math.max(phone, tablet * scale) : phone),
  };
}
