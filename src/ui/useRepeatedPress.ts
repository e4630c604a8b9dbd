import { useCallback, useEffect, useRef } from "react";

/** How long a button must be held down until presses repeat. Even a slow tap is shorter. */
export const LONG_PRESS_MS = 500;

/**
 * The pause before the next repeated press, in ms. The first pause is long, so that a user who lets
 * go a little late has pressed only once.
 */
const pauseAfter = (presses: number) => (presses === 1 ? 300 : presses < 10 ? 100 : 50);

/**
 * Repeats a press while a button is held down, faster and faster. Call `begin` on a long press and
 * `end` when the finger is lifted.
 */
export function useRepeatedPress(press: () => void, disabled: boolean) {
  const latestPress = useRef(press);
  useEffect(() => {
    latestPress.current = press;
  }, [press]);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const end = useCallback(() => clearTimeout(timer.current), []);
  // A button that is disabled while it is held down gets no event when the finger is lifted.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => end, [disabled, end]);
  const begin = () => {
    let presses = 0;
    const repeatPress = () => {
      presses += 1;
      timer.current = setTimeout(repeatPress, pauseAfter(presses));
      latestPress.current();
    };
    repeatPress();
  };
  return { begin, end };
}
