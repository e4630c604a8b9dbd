import { act, fireEvent, render, screen } from "@testing-library/react-native";
import type { DemoBackend } from "../../../demo/backend";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { bindDevice, connectDevice, DEVICE_ID, signIn } from "../../../tests/unit/device";
import { GuardedStacks } from "../../app/navigation/GuardedStacks";
import { exec, initDb } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { buildSettings } from "../../platform/buildSettings";
import { unitOpenedPages } from "../../platform/openInBrowser.unit";
import { setDeviceRole } from "../../session/device/deviceRole";
import { buildGrant, saveGrant } from "../../session/grants";
import { getCustomBaseUrl, setCustomBaseUrl } from "../../session/server";
import { exitBranchAll } from "../../session/terminal";
import { AppAlertHost } from "../../ui/AppAlertHost";
import { openRoute } from "../navigation";

const renderApp = (isSignedIn: boolean) =>
  render(
    <DeviceScreen>
      <GuardedStacks loggedIn={isSignedIn} bound={isSignedIn} />
      <AppAlertHost />
    </DeviceScreen>,
  );
const press = (name: string) => fireEvent.press(screen.getByRole("button", { name }));
const saveAddress = (address: string) => {
  fireEvent.changeText(screen.getByLabelText("Server"), address);
  press("Save");
};

let backend: DemoBackend;
beforeEach(async () => {
  setLang("en");
  await initDb();
  backend = await connectDevice();
  buildSettings.terminalApiBaseUrl = backend.url;
});
afterEach(() => backend.close());

test("only an owner can change the server's address, and an invalid address isn't saved", async () => {
  bindDevice(backend);
  setDeviceRole("kasir");
  const tapVersion = async () => {
    for (let tap = 0; tap < 5; tap++) fireEvent.press(screen.getByText(/^v1\.0\.0 - /));
    await act(() => new Promise((resolve) => setTimeout(resolve, 100)));
  };
  const signInWithGrant = (username: string) => {
    const { userId } = signIn(backend, username) as { userId: string };
    saveGrant(buildGrant({ userId, terminalId: "11", deviceId: DEVICE_ID, staffPin: "111222" }));
    return userId;
  };
  const ownerId = signInWithGrant("ratna");
  await exec(`DELETE FROM ms_posuseraccess;
    INSERT INTO ms_posuseraccess (userId, accessKey, flagAllow) VALUES ('${ownerId}', '*', 1)`);
  signInWithGrant("bima");
  renderApp(true);
  act(() => openRoute("Settings"));
  await tapVersion();
  expect(screen.queryByText("Staging")).toBeNull();

  signInWithGrant("ratna");
  await tapVersion();
  press("Custom");
  await screen.findByRole("button", { name: "Save" });
  saveAddress("ftp://x");
  await screen.findByText(/^Invalid server URL/);
  expect(getCustomBaseUrl()).toBe(backend.url);
});

test("a device without a server gets its address on the screen that binds the device", async () => {
  exitBranchAll();
  setCustomBaseUrl("");
  renderApp(false);
  act(() => openRoute("SelectBranch"));
  await screen.findByLabelText("Server");
  saveAddress(backend.url);
  await screen.findByText("Kopi Lembayung Kemang");
  // The field for the address stays on the screen, because the server may belong to another
  // merchant.
  expect(screen.getByLabelText("Server").props.value).toBe(backend.url);
});

test.each([
  ["javascript:alert(1)", []],
  ["https://tamboru.example/help", ["https://tamboru.example/help"]],
])("for the address %s the browser opens %j", async (url, opened) => {
  unitOpenedPages.length = 0;
  renderApp(false);
  act(() => openRoute("WebView", { url, title: "Help" }));
  fireEvent.press(await screen.findByRole("button", { name: "Browser ›" }));
  expect(screen.queryByText("No link.") !== null).toBe(opened.length === 0);
  expect(unitOpenedPages).toEqual(opened);
});
