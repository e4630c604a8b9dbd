/*
 * Checks how screens, fields and dialogs react when the system keyboard opens, changes its height
 * or closes. The tests send keyboard events through React Native's emitter and then read the
 * rendered padding, the visible texts or the calls of mocks. The keyboard's state outlives a
 * single render, so it is closed after each test.
 */
import { act, fireEvent, render, screen } from "@testing-library/react-native";
import { DeviceEventEmitter, Dimensions, Keyboard, StyleSheet } from "react-native";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { showKeyboard } from "../../tests/unit/showKeyboard";
import { unitKeyboardFields } from "../platform/openKeyboard.unit";
import { AboveKeyboard, hideKeyboardOr } from "./AboveKeyboard";
import { AppButton } from "./Button";
import { ClearOfNavigationBar } from "./ClearOfNavigationBar";
import { Foot } from "./Foot";
import { AppInput } from "./Input";
import { Overlay } from "./Overlay";
import { PinField } from "./PinField";

const NAVIGATION_BAR = 48;
const metrics = {
  frame: { x: 0, y: 0, width: 800, height: 600 },
  insets: { top: 24, left: 0, right: 0, bottom: NAVIGATION_BAR },
};

/**
 * Sends a keyboard event like Android's. `height`: the keyboard's height without the navigation
 * bar; null closes the keyboard.
 */
const moveKeyboard = (height: number | null) =>
  act(() =>
    DeviceEventEmitter.emit(height === null ? "keyboardDidHide" : "keyboardDidShow", {
      endCoordinates: { height: height ?? 0 },
    }),
  );
// Otherwise a test could start with the keyboard that the one before it left open.
afterEach(() => moveKeyboard(null));

const renderScreen = (isBehind?: () => boolean) =>
  render(
    <SafeAreaProvider initialMetrics={metrics}>
      <ClearOfNavigationBar>
        <AboveKeyboard isBehind={isBehind}>
          <Foot>
            <AppButton title="Save" />
          </Foot>
        </AboveKeyboard>
      </ClearOfNavigationBar>
    </SafeAreaProvider>,
  );
/**
 * `getByType` finds the component itself, which has no style of its own here. Its first child is
 * the view that carries the padding.
 */
const viewOf = (area: typeof screen.root) => area.children[0] as typeof screen.root;
const paddingOf = (area: typeof screen.root) =>
  StyleSheet.flatten(viewOf(area).props.style).paddingBottom;
const readCoveredHeight = () => paddingOf(screen.UNSAFE_getByType(AboveKeyboard));

// The reported height excludes the navigation bar. A floating keyboard covers nothing, so it is
// reported as 0 - 48 = -48, and the padding must be 0 instead of negative.
test.each([
  ["open", 252, 252],
  ["floating", -NAVIGATION_BAR, 0],
  ["closed", null, 0],
])(
  "the screen ends above the keyboard, unless that is floating or closed (%s)",
  (_, height, expected) => {
    renderScreen();
    // Opens the keyboard first, so that an expected 0 shows that the padding was taken back and
    // not that it was never set.
    moveKeyboard(200);
    moveKeyboard(height);
    expect(readCoveredHeight()).toBe(expected);
  },
);

test("the foot is hidden while the keyboard leaves room for only one field", () => {
  renderScreen();
  moveKeyboard(200);
  // `getByText` throws if the text is missing, so this line is a check too.
  screen.getByText("Save");
  // Leaves 250 above the keyboard. In a window of 800, the event reports 502, the bar adds 48, and
  // 800 - 550 = 250.
  moveKeyboard(Dimensions.get("window").height - NAVIGATION_BAR - 250);
  expect(screen.queryByText("Save")).toBeNull();
  moveKeyboard(null);
  screen.getByText("Save");
});

test("Enter closes the keyboard if it hides the foot, because the foot may show a message", () => {
  render(
    <AboveKeyboard>
      <AppInput label="PIN" />
    </AboveKeyboard>,
  );
  // "submit" keeps the focus and so the keyboard, while "blurAndSubmit" takes the focus away,
  // which closes it.
  const readSubmitBehavior = () => screen.getByLabelText("PIN").props.submitBehavior;
  moveKeyboard(200);
  expect(readSubmitBehavior()).toBe("submit");
  // No navigation bar is subtracted, because this screen is rendered without safe area insets.
  // Again 250 are left.
  moveKeyboard(Dimensions.get("window").height - 250);
  expect(readSubmitBehavior()).toBe("blurAndSubmit");
});

test("a screen behind a dialog keeps its height while the dialog's keyboard is open", () => {
  // The screen gets a function that reads this variable, so the change below takes effect without
  // a new render.
  let isBehind = true;
  renderScreen(() => isBehind);
  moveKeyboard(252);
  expect(readCoveredHeight()).toBe(0);
  // The dialog has closed while the keyboard stayed open for a field of this screen. Android sends
  // no keyboard event then.
  isBehind = false;
  // With no keyboard event, the focus is what makes the screen ask again whether it is behind a
  // dialog. It must then use the height of 252 reported earlier.
  fireEvent(viewOf(screen.UNSAFE_getByType(AboveKeyboard)), "focus");
  expect(readCoveredHeight()).toBe(252);
});

test("a field with its own keypad closes the system keyboard", () => {
  const dismiss = jest.spyOn(Keyboard, "dismiss");
  const focus = jest.fn();
  render(<PinField look="dots" label="PIN" value="" onChange={() => {}} onSubmit={() => {}} />);
  // The event carries a mock `focus`, to show when the field takes the focus back.
  const focusField = () =>
    fireEvent(screen.getByLabelText("PIN"), "focus", { currentTarget: { focus } });
  focusField();
  expect(dismiss).not.toHaveBeenCalled();
  moveKeyboard(252);
  focusField();
  expect(dismiss).toHaveBeenCalledTimes(1);
  // The field is focused again once the keyboard has gone. The total of one call also shows that
  // the first focus, with no keyboard open, caused none.
  moveKeyboard(null);
  expect(focus).toHaveBeenCalledTimes(1);
});

test("a tap counts although the keyboard is open, if React Native can't hide it", () => {
  const discard = jest.fn();
  showKeyboard();
  // The callback stands for what the tap would do. It must not run while the tap is used up by
  // hiding the keyboard.
  hideKeyboardOr(discard);
  expect(discard).not.toHaveBeenCalled();
  showKeyboard(null);
  hideKeyboardOr(discard);
  expect(discard).toHaveBeenCalled();
  // Puts back what was replaced by `jest.spyOn`, including `Keyboard.dismiss` from the test above.
  jest.restoreAllMocks();
});

test("a dialog opens the keyboard for its autoFocus field once its window is shown", () => {
  render(
    <SafeAreaProvider initialMetrics={metrics}>
      <Overlay title="Approval">
        <AppInput label="Reason" />
        <AppInput autoFocus label="PIN" />
      </Overlay>
    </SafeAreaProvider>,
  );
  // Rendering alone must not open the keyboard. Only the window's "show" event does, and only for
  // the field with `autoFocus`, not for the first field.
  expect(unitKeyboardFields).toEqual([]);
  fireEvent(screen.getByLabelText("Approval"), "show");
  expect(unitKeyboardFields.map(({ props }) => props.accessibilityLabel)).toEqual(["PIN"]);
});
