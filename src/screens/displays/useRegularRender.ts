import { useEffect, useReducer } from "react";
import { callRepeatedly } from "../../base/callRepeatedly";
import { subscribeDeviceRole } from "../../session/device/deviceRole";
import { subscribeSession } from "../../session/session";
import { refreshDisplayTransport } from "../../shop/displays/displayBus";

const TICK_MS = 30_000;

/**
 * Renders a wall screen again every 30 seconds, because the age of its data changes, and when the
 * user or the device's role changes. Each time it also checks which terminal's events the display
 * must follow.
 */
export function useRegularRender(): void {
  const [, renderAgain] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    const tick = () => {
      refreshDisplayTransport();
      renderAgain();
    };
    const stops = [
      callRepeatedly(TICK_MS, tick),
      subscribeSession(tick),
      subscribeDeviceRole(tick),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, []);
}
