import { renderHook } from "@testing-library/react-native";
import { connectTill } from "../../tests/unit/device";
import { until } from "../../tests/unit/standingTime";
import { getWsConnected, stopRealtime } from "../backend/realtime/channels";
import { onWsMessage } from "../backend/realtime/messages";
import { applyAutoSyncPrefs } from "../sync/push/autoPush";
import { useBackground } from "./useBackground";

test("live channels wait for the address of the server, and open once", async () => {
  const backend = await connectTill();
  const heard = jest.fn();
  const stop = onWsMessage(heard);
  const { rerender, unmount } = renderHook(useBackground, {
    initialProps: { ready: false, loggedIn: true, bound: true },
  });
  const pause = () => new Promise((resolve) => setTimeout(resolve, 150));
  await pause();
  expect(getWsConnected()).toBe(false);
  rerender({ ready: true, loggedIn: true, bound: true });
  rerender({ ready: true, loggedIn: true, bound: true });
  await until(getWsConnected);
  await pause();
  backend.merchant.events.publish({ type: "SHIFT_NOTICE", payload: { message: "Ya" } });
  await until(() => heard.mock.calls.length > 0);
  await pause();
  expect(heard).toHaveBeenCalledTimes(1);
  stop();
  unmount();
  stopRealtime();
  applyAutoSyncPrefs({ auto: false, wifiOnly: false });
  await backend.close();
});
