import { useEffect, useRef } from "react";
import type { LayoutChangeEvent, NativeScrollEvent, NativeSyntheticEvent } from "react-native";
import type { ScrollView } from "../../ui/scrolling";

type RowLayout = { y: number; height: number };

/**
 * Keeps one row of a list visible, also when that row grows. It scrolls no further than needed.
 * While the keyboard is open, the row can be higher than the list. Then any part of it may be
 * visible, because any part may have the focus. `wanted`: the key of the row. Pass `list` to the
 * ScrollView, and call `placeRow` when a row is laid out.
 */
export function useScrollToRow(wanted: string) {
  const scroll = useRef<ScrollView>(null);
  const rowLayouts = useRef(new Map<string, RowLayout>());
  const offset = useRef(0);
  const height = useRef(0);

  const scrollIntoView = (rowLayout: RowLayout | undefined) => {
    if (!rowLayout || height.current === 0) return;
    const bottomOffset = rowLayout.y + rowLayout.height - height.current;
    const [first, last] =
      bottomOffset < rowLayout.y ? [bottomOffset, rowLayout.y] : [rowLayout.y, bottomOffset];
    const y = Math.min(last, Math.max(first, offset.current));
    if (y !== offset.current) scroll.current?.scrollTo({ y, animated: false });
  };
  useEffect(() => scrollIntoView(rowLayouts.current.get(wanted)));

  return {
    list: {
      ref: scroll,
      scrollEventThrottle: 16,
      onScroll: ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
        offset.current = nativeEvent.contentOffset.y;
      },
      onLayout: ({ nativeEvent }: LayoutChangeEvent) => {
        height.current = nativeEvent.layout.height;
        const rowLayout = rowLayouts.current.get(wanted);
        // If the row is higher than the list, Android scrolls to the focused field. Scrolling here
        // too would stop that.
        if (rowLayout && rowLayout.height <= height.current) scrollIntoView(rowLayout);
      },
    },
    placeRow: (key: string, { nativeEvent }: LayoutChangeEvent) => {
      rowLayouts.current.set(key, nativeEvent.layout);
      if (key === wanted) scrollIntoView(nativeEvent.layout);
    },
  };
}
