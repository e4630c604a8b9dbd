/*
 * Checks the queue of dialogs with the Android implementation, on a simulated screen. The spies
 * record the dialog that is shown and the listener for the app's state, so that the test can press
 * buttons and bring the app back to the foreground.
 */
import { Alert, type AlertButton, AppState } from "react-native";
import { appAlert, askForConfirmation } from "./alerts";

jest.mock("../platform/alertDialog", () => jest.requireActual("../platform/alertDialog.android"));

/** Simulates Android, which shows one dialog at a time: a new one closes the open one. */
const screen = { title: "", buttons: [] as AlertButton[], leave: () => {} };
let notifyAppState = (_state: "active") => {};
beforeAll(() => {
  jest.spyOn(Alert, "alert").mockImplementation((title, _message, buttons = [], options = {}) => {
    screen.leave();
    Object.assign(screen, { title, buttons, leave: () => options.onDismiss?.() });
  });
  jest.spyOn(AppState, "addEventListener").mockImplementation((_type, listener) => {
    notifyAppState = listener;
    return { remove: () => {} } as ReturnType<typeof AppState.addEventListener>;
  });
});

/**
 * Calls just the button's `onPress`, not `onDismiss`, so the next dialog has to be triggered by
 * the press itself. With a wrong text nothing is pressed, and the awaited answer would never come.
 */
const pressButton = (text?: string) =>
  screen.buttons.find((button) => button.text === text)?.onPress?.();

test("an open dialog is answered before the next one is shown, even after the app was in the background", async () => {
  const answer = askForConfirmation("Change 90.000?", "", "Pay");
  appAlert("Printer off");
  expect(screen.title).toBe("Change 90.000?");
  notifyAppState("active");
  expect(screen.title).toBe("Change 90.000?");
  pressButton("Pay");
  expect(await answer).toBe(true);
  expect(screen.title).toBe("Printer off");
});
