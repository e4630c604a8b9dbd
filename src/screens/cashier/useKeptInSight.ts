import { useEffect, useRef } from "react";
import type {
  LayoutChangeEvent,
  NativeScrollEvent,
  NativeSyntheticEvent,
  ScrollView,
} from "react-native";

type Place = { y: number; height: number };

/**
 * Scrolls a list as little as needed for one of its rows to be seen whole, also when that row grows. Above an open
 * keyboard a row can be higher than the list. Then any part of it may be seen, because any part may have the focus.
 */
export function useKeptInSight(wanted: string) {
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
        // Android scrolls a higher row to the focused field. A second scroll would end that one early.
        if (place && place.height <= height.current) show(place);
      },
    },
    placeRow: (key: string, { nativeEvent }: LayoutChangeEvent) => {
      places.current.set(key, nativeEvent.layout);
      if (key === wanted) show(nativeEvent.layout);
    },
  };
}
