import { fireEvent, render, screen } from "@testing-library/react-native";
import { View } from "react-native";
import { Keypad } from "./Keypad";

const KEYS = ["1", "2", "3"] as const;
const KEY_WIDTH = 100;
const EVENTS = { "+": "touchStart", ">": "touchMove", "-": "touchEnd", x: "touchCancel" };

type Finger = { identifier: string; pageX: number; pageY: number };

// "+2" puts a finger on the key 2, ">2" slides it away, and "-2" lifts it. "+2.2" lands a little to
// the right of "+2". With "x2", a list around the keypad begins to scroll.
test.each([
  ["one finger types", "+1 -1 +2 -2 +3 -3", "123"],
  ["each finger lands before the last one is lifted", "+1 +2 -1 +3 -2 -3", "123"],
  ["the second finger is lifted first", "+1 +2 -2 -1 +3 -3", "123"],
  ["a finger rests on a key", "+1 +2 -2 +3 -3 -1", "123"],
  ["a finger slides away", "+1 +2 >1 -1 -2", "2"],
  ["two fingers tap the same key", "+1 +1.45 -1 -1.45", "11"],
  ["a broad thumb is reported as two fingers", "+1 +1.2 -1 -1.2 +2 -2", "12"],
  ["two fingers scroll", "+1 +2 x2 +3 -3", "3"],
])("a keypad counts the right taps if %s", (_, steps, expected) => {
  // The keys are beside each other.
  jest.spyOn(View.prototype, "measure").mockImplementation(function (this: View, report) {
    report(0, 0, KEY_WIDTH, 60, (Number(this.props.accessibilityLabel) - 1) * KEY_WIDTH, 0);
  });
  const typed: string[] = [];
  render(<Keypad keys={KEYS} onPress={(key) => typed.push(key)} />);

  const fingers = new Map<string, Finger>();
  let firstKey = "";
  let isTaken = false;
  for (const text of steps.split(" ")) {
    const [step, key] = [text.charAt(0) as keyof typeof EVENTS, text.slice(1)];
    const pageX = (Number(key) - 0.5) * KEY_WIDTH;
    const finger = { identifier: key, pageX, pageY: step === ">" ? 200 : 30 };
    if (fingers.size === 0) firstKey = key;
    if (step === "+") fingers.set(key, finger);
    if (step === "-") fingers.delete(key);
    if (step === "x") fingers.clear();
    const event = { nativeEvent: { touches: [...fingers.values()], changedTouches: [finger] } };
    // Android sends the events of all fingers to the key that the first one touched.
    const target = screen.getByLabelText(firstKey);
    if (step === "+") isTaken = screen.root.props.onStartShouldSetResponderCapture(event);
    fireEvent(target, EVENTS[step], event);
    if (step === "-" && !isTaken) fireEvent.press(target);
  }
  expect(typed.join("")).toBe(expected);
});
