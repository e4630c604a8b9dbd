/*
 * Drives terminal binding, the introduction and the first PIN through `GuardedStacks`, and checks
 * the names in the root navigation state as well as the text on screen. `Root` turns the stored
 * session and binding into props, so a test that changes either one makes the navigation build a
 * new stack. Each test starts on a device without a binding, with a fresh demo backend.
 */
import { act, fireEvent, render, screen, waitFor } from "@testing-library/react-native";
import { useSyncExternalStore } from "react";
import type { DemoBackend } from "../../../demo/backend";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { connectDevice } from "../../../tests/unit/device";
import { exec, initDb } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { buildSettings } from "../../platform/buildSettings";
import { unitStore } from "../../platform/keyValue.unit";
import { goBack, navigationRef, openRoute } from "../../screens/navigation";
import { getBinding } from "../../session/binding";
import { sessionListeners } from "../../session/listeners";
import { setServerEnv } from "../../session/server";
import { getSession, saveSession } from "../../session/session";
import { exitBranchAll } from "../../session/terminal";
import { GuardedStacks } from "./GuardedStacks";

/**
 * Both snapshots are compared with null inside the callback, so React receives a boolean. A
 * snapshot that was a new object on each read would make `useSyncExternalStore` render without
 * end.
 */
function Root() {
  const loggedIn = useSyncExternalStore(sessionListeners.subscribe, () => getSession() !== null);
  const bound = useSyncExternalStore(sessionListeners.subscribe, () => getBinding() !== null);
  return (
    <DeviceScreen>
      <GuardedStacks loggedIn={loggedIn} bound={bound} />
    </DeviceScreen>
  );
}

/**
 * Undefined until the navigation container is ready, so the tests wait for the first stack after
 * rendering.
 */
const listOpenRoutes = () => navigationRef.getRootState()?.routes.map(({ name }) => name);
const pressButton = (name: string) => fireEvent.press(screen.getByRole("button", { name }));
/** Lets the screens finish the reads that they start when they open. */
const settle = () => act(() => new Promise((resolve) => setTimeout(resolve, 20)));
const typeKeys = (keys: string) => {
  for (const key of keys) pressButton(key);
};

let backend: DemoBackend;
beforeEach(async () => {
  setLang("en");
  await initDb();
  backend = await connectDevice();
  buildSettings.terminalApiBaseUrl = backend.url;
  exitBranchAll();
});
// Real timers come back here too, in case a test fails while its timers are still fake.
afterEach(async () => {
  jest.useRealTimers();
  await backend.close();
});

/**
 * Works for a first binding and for a repeated one, hence the two labels. It ends while the setup
 * screen is still open.
 */
async function bindTerminal(): Promise<void> {
  act(() => openRoute("Install"));
  fireEvent.press(await screen.findByText(/Start Terminal Binding|Re-bind/));
  fireEvent.press(await screen.findByText("Kopi Lembayung Kemang"));
  fireEvent.press(await screen.findByText("Kasir Depan · kasir"));
  const pin = await screen.findByPlaceholderText("PIN from the owner dashboard");
  fireEvent.changeText(pin, "246810");
  pressButton("Bind Terminal");
  await screen.findByText("Setting Up Terminal");
  await settle();
}

test("binding a terminal opens its setup, whichever screens were open before", async () => {
  render(<Root />);
  await waitFor(() => expect(listOpenRoutes()).toEqual(["BranchPicker"]));
  await bindTerminal();
  // The new binding changes the stack key from `guest-unbound` to `guest-bound`, so "BranchPicker"
  // is gone and "Login" is at the bottom.
  expect(listOpenRoutes()).toEqual(["Login", "InstallProgress"]);

  act(() => openRoute("Login"));
  await bindTerminal();
  // The device was already bound, so the key and the stack stay the same and "Install" remains
  // under the setup screen.
  expect(listOpenRoutes()).toEqual(["Login", "Install", "InstallProgress"]);

  act(() => {
    saveSession({ userId: "2", username: "bima" });
  });
  await waitFor(() => expect(listOpenRoutes()).toEqual(["Dashboard"]));
  await bindTerminal();
  // "Login" is at the bottom instead of "Dashboard": it is the start route of a bound device with
  // nobody signed in.
  expect(listOpenRoutes()).toEqual(["Login", "InstallProgress"]);
});

test("the introduction ends with a choice, and can be read again after going back", async () => {
  render(<Root />);
  await waitFor(() => expect(listOpenRoutes()).toEqual(["BranchPicker"]));
  act(() => openRoute("Intro"));
  // Three presses lead from page 1 to page 4, which has no button to continue.
  for (let page = 1; page < 4; page += 1) pressButton("Continue  ›");
  expect(screen.queryByRole("button", { name: "Continue  ›" })).toBeNull();
  pressButton("Create Mervado Account");
  expect(listOpenRoutes()?.at(-1)).toBe("Install");
  await settle();
  act(goBack);
  screen.getByText("Sign in to POS");
  pressButton("Modern payments");
  pressButton("Continue  ›");
  screen.getByRole("header", { name: "Accurate business reports" });
});

test("a new terminal shows its setup steps and then creates the first PIN without a backend", async () => {
  setServerEnv("prod");
  render(<Root />);
  await waitFor(() => expect(listOpenRoutes()).toEqual(["BranchPicker"]));
  // The timers that drive the setup are fake, while promises and immediates still run by
  // themselves.
  jest.useFakeTimers({ doNotFake: ["setImmediate", "nextTick", "queueMicrotask"] });
  act(() => openRoute("InstallProgress", { branch: "Cabang Uji" }));
  const wait = (ms: number) => act(() => jest.advanceTimersByTime(ms));
  // Each step lasts exactly 900 ms: 33% appears at 900, 67% at 1800 and 100% at 2700. "CreatePin"
  // follows 600 ms later, at 3300.
  for (const percent of ["0%", "33%", "67%"]) {
    screen.getByText(percent);
    wait(899);
    screen.getByText(percent);
    wait(1);
  }
  screen.getByText("100%");
  wait(599);
  expect(listOpenRoutes()).toEqual(["BranchPicker", "InstallProgress"]);
  wait(1);
  expect(listOpenRoutes()?.at(-1)).toBe("CreatePin");
  // Going back doesn't skip the PIN: the screen for it opens again.
  act(goBack);
  wait(600);
  expect(listOpenRoutes()?.at(-1)).toBe("CreatePin");
  // `settle` waits for a real timeout and would hang with fake timers.
  jest.useRealTimers();

  // After the refusal the entry must be empty again, so that the four digits 2345 make up a
  // complete new PIN.
  typeKeys("11111111");
  screen.getByText("PIN too weak, avoid repeated/sequential digits.");
  typeKeys("2345");
  screen.getByText("Cabang Uji · Repeat the PIN to confirm.");
  typeKeys("2345");
  fireEvent.press(await screen.findByRole("button", { name: "Enter POS ›" }));
  expect(listOpenRoutes()?.at(-1)).toBe("Login");
  await settle();
  expect(unitStore.values.get("tamboru.pin.mustChange.u-admin")).toBe("0");
  expect(backend.requests).toEqual([]);
});

test("no PIN is created for the built-in owner if the merchant's owner is known", async () => {
  await exec("INSERT INTO ms_posuser (id, role) VALUES ('1', 'Merchant Owner')");
  render(<Root />);
  await waitFor(() => expect(listOpenRoutes()).toEqual(["BranchPicker"]));
  act(() => openRoute("InstallProgress", { branch: "Cabang Uji" }));
  // The setup runs in real time here and takes about 3.3 seconds, longer than the default wait of
  // one second.
  await waitFor(() => expect(listOpenRoutes()?.at(-1)).toBe("Login"), { timeout: 6000 });
});
