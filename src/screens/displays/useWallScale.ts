import { useWindowDimensions } from "react-native";

const DRAWN_FOR = { width: 1280, height: 800 };
/** Below it, guests couldn't read the small texts from where they stand. */
const SMALLEST = 0.7;

/** By how much less the sizes of a tablet's wall are where it is smaller. */
export function useWallScale(): number {
  const { width, height } = useWindowDimensions();
  return Math.max(SMALLEST, Math.min(1, width / DRAWN_FOR.width, height / DRAWN_FOR.height));
}
