import { useCallback, useEffect, useRef, useState } from "react";

/**
 * Counts down from `from` seconds to 0. `isOver` says whether 0 is reached, even in a callback that
 * was created in an earlier render.
 */
export function useCountdown(from: number, isStopped: boolean) {
  const [secondsLeft, setSecondsLeft] = useState(from);
  const latestSeconds = useRef(from);
  const show = useCallback((seconds: number) => {
    latestSeconds.current = seconds;
    setSecondsLeft(seconds);
  }, []);

  const isRunning = !isStopped && secondsLeft > 0;
  useEffect(() => {
    if (!isRunning) return;
    const timer = setInterval(() => show(latestSeconds.current - 1), 1000);
    return () => clearInterval(timer);
  }, [isRunning, show]);

  return { secondsLeft, isOver: () => latestSeconds.current === 0, startAgain: () => show(from) };
}
