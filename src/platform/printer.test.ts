import { readFileSync } from "node:fs";
import * as ReactNative from "react-native";
import { permissions, printerModule } from "./printer.android";

const { AppRegistry, NativeModules, PermissionsAndroid } = ReactNative;

const mockSent: string[] = [];

jest.mock("expo", () => ({
  requireOptionalNativeModule: () => ({
    printLan: async (...call: unknown[]) => mockSent.push(`lan ${call.slice(0, 3).join(" ")}`),
    printBt: async (address: string, data: string) => mockSent.push(`bt ${address} ${data}`),
    printUsb: async (...call: unknown[]) => mockSent.push(`usb ${call.join(" ")}`),
    listBondedBt: async () => [],
  }),
}));

beforeEach(() => {
  mockSent.length = 0;
});

test.each([
  [{ transport: "lan", host: "10.0.0.9" }, "lan 10.0.0.9 9100"],
  [{ transport: "bt", address: "AA" }, "bt AA"],
  [{ transport: "usb" }, "usb 0 0"],
])("opens the drawer that is connected to %j", async (target, expectedCall) => {
  expect(await printerModule?.openDrawer?.(JSON.stringify(target))).toBe(true);
  const pulse = Buffer.from("1b401b700032c8", "hex").toString("base64");
  expect(mockSent).toEqual([`${expectedCall} ${pulse}`]);
});

test("from Android 12 on, the list of paired printers needs the user's permission", async () => {
  const request = jest.spyOn(PermissionsAndroid, "request").mockResolvedValue("granted");
  for (const version of [30, 31]) {
    permissions.systemVersion = version;
    await printerModule?.listBondedBt?.();
  }
  expect(request.mock.calls).toEqual([["android.permission.BLUETOOTH_CONNECT"]]);
});

test("the app has the task that the service starts, and it doesn't end by itself", async () => {
  const folder = "modules/printer/android/src/main/java/com/tamboru/printer";
  const service = readFileSync(`${folder}/KeepAliveService.kt`, "utf8");
  const notifyTaskFinished = jest.fn();
  NativeModules.HeadlessJsTaskSupport = { notifyTaskFinished };
  AppRegistry.startHeadlessTask(1, /TASK = "(.+)"/.exec(service)?.[1] ?? "", {});
  await new Promise(setImmediate);
  expect(notifyTaskFinished).not.toHaveBeenCalled();
});
