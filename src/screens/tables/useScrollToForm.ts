import { useCallback, useRef, useState } from "react";
import type { LayoutChangeEvent, ScrollViewProps } from "react-native";
import type { ScrollView } from "../../ui/scrolling";

/**
 * Scrolls to the form on screens without a side column, where it is at the end of the list. Also
 * says whether the form is visible.
 */
export function useScrollToForm() {
  const scroller = useRef<ScrollView>(null);
  // A browser reports new heights, but not that the form has moved. So its place is calculated from
  // the heights.
  const heights = useRef({ column: 0, form: 0, window: 0, offset: 0 });
  /**
   * True if more than half of the form is visible, or if the form fills more than half of the
   * window.
   */
  const [isAtForm, setIsAtForm] = useState(false);

  const updateHeights = (part: Partial<typeof heights.current>) => {
    Object.assign(heights.current, part);
    const { form, window, offset } = heights.current;
    const visibleHeight = offset + window - formTopOf(heights.current);
    setIsAtForm(visibleHeight > Math.min(form, window) / 2);
  };
  const columnProps: ScrollViewProps = {
    scrollEventThrottle: 50,
    onScroll: ({ nativeEvent }) => updateHeights({ offset: nativeEvent.contentOffset.y }),
    onContentSizeChange: (_width, height) => updateHeights({ column: height }),
    onLayout: ({ nativeEvent }) => updateHeights({ window: nativeEvent.layout.height }),
  };
  return {
    scroller,
    columnProps,
    isAtForm,
    onFormLayout: ({ nativeEvent }: LayoutChangeEvent) =>
      updateHeights({ form: nativeEvent.layout.height }),
    goToForm: useCallback(
      () => scroller.current?.scrollTo({ y: formTopOf(heights.current), animated: true }),
      [],
    ),
  };
}

const formTopOf = ({ column, form }: { column: number; form: number }) => column - form;
