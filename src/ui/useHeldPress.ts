import { useCallback, useEffect, useRef } from "react";

/** Longer than a slow finger needs for one tap. */
export const HOLD_MS = 500;

/** The first pause is long, so that who lets go late has still pressed once. */
const pauseAfter = (presses: number) => (presses === 1 ? 300 : presses < 10 ? 100 : 50);

/** Presses on while a button is held down, faster after a while. */
export function useHeldPress(press: () => void, disabled: boolean) {
  const latest = useRef(press);
  useEffect(() => {
    latest.current = press;
  }, [press]);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const end = useCallback(() => clearTimeout(timer.current), []);
  // A button that is switched off under the finger doesn't hear it leave.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => end, [disabled, end]);
  const begin = () => {
    let presses = 0;
    const next = () => {
      presses += 1;
      timer.current = setTimeout(next, pauseAfter(presses));
      latest.current();
    };
    next();
  };
  return { begin, end };
}
