import { act, renderHook } from "@testing-library/react-native";
import { saveSession } from "../session/session";
import { useStartup } from "./useStartup";
import { rootServices } from "./wiring";

test("live channels wait for the address of the server, and open once", async () => {
  saveSession({ username: "bima" });
  let finishLoading = () => {};
  const loading = new Promise<void>((resolve) => {
    finishLoading = resolve;
  });
  jest.spyOn(rootServices, "loadServerState").mockReturnValue(loading);
  const startRealtime = jest.spyOn(rootServices, "startRealtime");

  const { result, unmount } = renderHook(useStartup);
  await act(() => new Promise(setImmediate));
  expect(startRealtime).not.toHaveBeenCalled();
  await act(async () => {
    finishLoading();
    await new Promise((resolve) => setTimeout(resolve, 50));
  });
  expect(result.current.ready).toBe(true);
  expect(startRealtime).toHaveBeenCalledTimes(1);
  unmount();
});
