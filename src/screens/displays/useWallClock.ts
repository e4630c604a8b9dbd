import { useEffect, useReducer } from "react";
import { repeat } from "../../base/repeat";
import { subscribeDeviceRole } from "../../session/device/deviceRole";
import { subscribeSession } from "../../session/session";
import { refreshDisplayTransport } from "../../shop/displays/displayBus";

const TICK_MS = 30_000;

/**
 * Draws a screen on the wall anew now and then, and when the device has become something else. Its
 * data grow old by themselves.
 */
export function useWallClock(): void {
  const [, draw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    const tick = () => {
      refreshDisplayTransport();
      draw();
    };
    const stops = [repeat(TICK_MS, tick), subscribeSession(tick), subscribeDeviceRole(tick)];
    return () => {
      for (const stop of stops) stop();
    };
  }, []);
}
