import { renderHook } from "@testing-library/react-native";
import { saveSession } from "../session/session";
import { useBackground } from "./useBackground";
import { rootServices } from "./wiring";

test("live channels wait for the address of the server, and open once", () => {
  saveSession({ username: "bima" });
  const startRealtime = jest.spyOn(rootServices, "startRealtime");
  const { rerender, unmount } = renderHook(useBackground, {
    initialProps: { ready: false, loggedIn: true, bound: true },
  });
  expect(startRealtime).not.toHaveBeenCalled();
  rerender({ ready: true, loggedIn: true, bound: true });
  rerender({ ready: true, loggedIn: true, bound: true });
  expect(startRealtime).toHaveBeenCalledTimes(1);
  unmount();
});
