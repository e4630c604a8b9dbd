import { fireEvent, render, screen } from "@testing-library/react-native";
import { TouchableOpacity } from "react-native";
import { useOwnFingers } from "./useOwnFingers";

const press = jest.fn();
const Button = () => <TouchableOpacity {...useOwnFingers(press)} testID="button" />;
const place = { measure: (report: (...box: number[]) => void) => report(0, 0, 100, 60, 0, 0) };

// "+a" puts the finger a on the button, "+A" puts it beside the button. "-a" lifts it.
test.each([
  ["one finger taps it twice", "+a -a +a -a", 2],
  ["another finger is lifted first", "+a +B -B -a", 1],
  ["others tap elsewhere while a finger rests on it", "+a +B -B +C -C -a", 1],
  ["others tap elsewhere before the last one is lifted", "+a +B -a +C -B -C +a -a", 2],
  ["two fingers take turns on it", "+a +b -a +a -b +b -a -b", 3],
])("a button counts only its own fingers if %s", (_, steps, expected) => {
  press.mockClear();
  render(<Button />);
  const touches = new Set<string>();
  let isPressed = false;
  for (const step of steps.split(" ")) {
    const [sign, finger = ""] = step;
    if (sign === "+") touches.add(finger);
    else touches.delete(finger);
    // Android gives the button all fingers, and the first one that is lifted ends the press.
    if (isPressed === (sign === "+")) continue;
    isPressed = sign === "+";
    fireEvent(screen.getByTestId("button"), isPressed ? "responderGrant" : "responderRelease", {
      currentTarget: place,
      dispatchConfig: {},
      persist() {},
      nativeEvent: { touches: [...touches], pageX: /[a-z]/.test(finger) ? 50 : 200, pageY: 30 },
    });
  }
  expect(press).toHaveBeenCalledTimes(expected);
});
