import { useEffect, useRef } from "react";
import type {
  LayoutChangeEvent,
  NativeScrollEvent,
  NativeSyntheticEvent,
  ScrollView,
} from "react-native";

type Place = { y: number; height: number };

/**
 * Keeps one row of a list visible, also when that row grows. It scrolls no further than needed.
 * While the keyboard is open, the row can be higher than the list. Then any part of it may be
 * visible, because any part may have the focus. `wanted`: the key of the row. Pass `list` to the
 * ScrollView, and call `placeRow` when a row is laid out.
 */
export function useScrollToRow(wanted: string) {
  const scroll = useRef<ScrollView>(null);
  const places = useRef(new Map<string, Place>());
  const offset = useRef(0);
  const height = useRef(0);

  const show = (place: Place | undefined) => {
    if (!place || height.current === 0) return;
    const atEnd = place.y + place.height - height.current;
    const [first, last] = atEnd < place.y ? [atEnd, place.y] : [place.y, atEnd];
    const y = Math.min(last, Math.max(first, offset.current));
    if (y !== offset.current) scroll.current?.scrollTo({ y, animated: false });
  };
  useEffect(() => show(places.current.get(wanted)));

  return {
    list: {
      ref: scroll,
      scrollEventThrottle: 16,
      onScroll: ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
        offset.current = nativeEvent.contentOffset.y;
      },
      onLayout: ({ nativeEvent }: LayoutChangeEvent) => {
        height.current = nativeEvent.layout.height;
        const place = places.current.get(wanted);
        // If the row is higher than the list, Android scrolls to the focused field. Scrolling here
        // too would stop that.
        if (place && place.height <= height.current) show(place);
      },
    },
    placeRow: (key: string, { nativeEvent }: LayoutChangeEvent) => {
      places.current.set(key, nativeEvent.layout);
      if (key === wanted) show(nativeEvent.layout);
    },
  };
}
