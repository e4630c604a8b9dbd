import { useRef } from "react";
import type { GestureResponderEvent } from "react-native";
import { isTouched } from "../platform/isTouched";

/**
 * Returns the event handlers of a button that ignores fingers that have landed elsewhere. While a
 * finger is on a button, Android gives that button all other fingers, too. So a tap on another
 * button would press the first one again.
 */
export function useOwnFingers(press: (event: GestureResponderEvent) => void) {
  const isOwn = useRef(true);
  return {
    onPressIn({ currentTarget, nativeEvent }: GestureResponderEvent) {
      isOwn.current = !(nativeEvent.touches?.length > 1) || isTouched(currentTarget, nativeEvent);
    },
    onPress(event: GestureResponderEvent) {
      if (isOwn.current) press(event);
      isOwn.current = true;
    },
  };
}
