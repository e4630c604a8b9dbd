import { useCallback, useRef, useState } from "react";
import type { LayoutChangeEvent, ScrollView, ScrollViewProps } from "react-native";

/** Without a paper the form stands at the end of the list, in one column that scrolls. */
export function useWayToForm() {
  const scroller = useRef<ScrollView>(null);
  // A browser tells of new heights alone, not of a part that has moved.
  const heights = useRef({ column: 0, form: 0, window: 0, offset: 0 });
  /** Most of the form is seen, or it fills the most of what is. */
  const [isAtForm, setIsAtForm] = useState(false);

  const note = (part: Partial<typeof heights.current>) => {
    Object.assign(heights.current, part);
    const { form, window, offset } = heights.current;
    const seen = offset + window - placeOfForm(heights.current);
    setIsAtForm(seen > Math.min(form, window) / 2);
  };
  const columnProps: ScrollViewProps = {
    scrollEventThrottle: 50,
    onScroll: ({ nativeEvent }) => note({ offset: nativeEvent.contentOffset.y }),
    onContentSizeChange: (_width, height) => note({ column: height }),
    onLayout: ({ nativeEvent }) => note({ window: nativeEvent.layout.height }),
  };
  return {
    scroller,
    columnProps,
    isAtForm,
    onFormLayout: ({ nativeEvent }: LayoutChangeEvent) => note({ form: nativeEvent.layout.height }),
    goToForm: useCallback(
      () => scroller.current?.scrollTo({ y: placeOfForm(heights.current), animated: true }),
      [],
    ),
  };
}

const placeOfForm = ({ column, form }: { column: number; form: number }) => column - form;
