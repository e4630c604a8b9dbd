import { useRef } from "react";
import type { NativeTouchEvent, ViewProps } from "react-native";

/**
 * Whether one finger can have touched both places, which are up to 6 mm apart. A finger moves a
 * little while it taps, and some screens report a broad thumb as two fingers. Different keys are
 * farther apart, even on the smallest phones.
 */
const areClose = (a: NativeTouchEvent, b: NativeTouchEvent) =>
  Math.hypot(a.pageX - b.pageX, a.pageY - b.pageY) <= 40;

/**
 * Lets several fingers press the keys in a view at the same time. Returns the event handlers of
 * that view. A single finger presses the keys as usual. If a second one lands before the first one
 * is lifted, `onPress` gets the keys of both. The keys themselves would miss such taps: on Android,
 * all fingers belong to the key that the first one touched, and browsers send no clicks.
 * `findKey` returns the key on which a finger has landed.
 */
export function useFingers<Key>(
  findKey: (finger: NativeTouchEvent) => Key | undefined,
  onPress: (key: Key) => void,
): ViewProps {
  /** The fingers that haven't pressed their key yet, in the order in which they landed. */
  const fingers = useRef(new Map<string, { start: NativeTouchEvent; key: Key }>()).current;
  const areSeveral = useRef(false);
  return {
    // Ends the press of the key that the first finger touched.
    onStartShouldSetResponderCapture: ({ nativeEvent }) => nativeEvent.touches.length > 1,
    onTouchStart: ({ nativeEvent }) => {
      areSeveral.current = nativeEvent.touches.length > 1;
      if (!areSeveral.current) fingers.clear();
      for (const start of nativeEvent.changedTouches) {
        const key = findKey(start);
        const isSameThumb = [...fingers.values()].some((other) => areClose(other.start, start));
        if (key !== undefined && !isSameThumb) fingers.set(start.identifier, { start, key });
      }
    },
    onTouchMove: ({ nativeEvent }) => {
      for (const finger of nativeEvent.changedTouches) {
        const start = fingers.get(finger.identifier)?.start;
        if (start && !areClose(start, finger)) fingers.delete(finger.identifier);
      }
    },
    onTouchEnd: ({ nativeEvent }) => {
      for (const { identifier } of nativeEvent.changedTouches) {
        if (!fingers.has(identifier)) continue;
        // Fingers that landed earlier press their keys first, even if they are lifted later.
        for (const [each, { key }] of fingers) {
          fingers.delete(each);
          if (areSeveral.current) onPress(key);
          if (each === identifier) break;
        }
      }
    },
    // Called when a list around the view begins to scroll.
    onTouchCancel: () => fingers.clear(),
  };
}
