import { act, fireEvent, render, screen, waitFor } from "@testing-library/react-native";
import { useSyncExternalStore } from "react";
import type { DemoBackend } from "../../../demo/backend";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { bindDevice, connectDevice } from "../../../tests/unit/device";
import { setLang } from "../../base/i18n/language";
import { getBinding } from "../../session/binding";
import { sessionListeners } from "../../session/listeners";
import { getSession } from "../../session/session";
import { exitBranchAll } from "../../session/terminal";
import { seedIfEmpty } from "../../sync/seed/seedIfEmpty";
import { LoginScreen } from "./LoginScreen";

let backend: DemoBackend;
beforeEach(async () => {
  setLang("en");
  await seedIfEmpty();
  backend = await connectDevice();
  exitBranchAll();
});
afterEach(() => backend.close());

/** Opens a new login screen when the device's binding changes, as the app's navigation does. */
function SignedOutApp() {
  const bound = useSyncExternalStore(sessionListeners.subscribe, () => getBinding() !== null);
  return (
    <DeviceScreen>
      <LoginScreen key={String(bound)} />
    </DeviceScreen>
  );
}

const press = (name: string) => fireEvent.press(screen.getByRole("button", { name }));

test("a new device chooses its terminal at the first sign-in, and asks for the PIN once", async () => {
  render(<SignedOutApp />);
  await screen.findByRole("button", { name: "Device not bound yet, bind a terminal first ›" });
  fireEvent.changeText(screen.getByLabelText("Username or email"), "ratna");
  fireEvent.changeText(screen.getByLabelText("Password"), "lembayung-1");
  press("Sign In");
  fireEvent.press(await screen.findByText("Kasir Depan"));
  press("Continue");
  fireEvent.changeText(await screen.findByLabelText("Terminal PIN"), "246810");
  press("Continue");

  fireEvent.changeText(await screen.findByPlaceholderText("Min. 4 digits"), "111222");
  screen.getByText("Kopi Lembayung Kemang · Terminal KMGKSR1");
  fireEvent(screen.getByPlaceholderText("Min. 4 digits"), "submitEditing");
  await waitFor(() => expect(getSession()).toMatchObject({ username: "ratna", terminalId: "11" }));
  await waitFor(() => expect(screen.queryByPlaceholderText("Min. 4 digits")).toBeNull());
  await act(async () => {});
});

test("the message that another device uses the terminal disappears once this one is bound again", async () => {
  bindDevice(backend);
  backend.takeOver("KMGKSR1");
  render(<SignedOutApp />);
  fireEvent.changeText(screen.getByLabelText("Username or email"), "ratna");
  fireEvent.changeText(screen.getByLabelText("Password"), "lembayung-1");
  press("Sign In");
  await screen.findByText(/^Terminal ini terikat ke perangkat lain/);
  act(() => bindDevice(backend));
  expect(screen.queryByRole("button", { name: "Re-claim terminal" })).toBeNull();
});
