import { type TextInput, UIManager } from "react-native";
import { openKeyboard } from "./openKeyboard.android";

test("requests the keyboard several times while the field has the focus", () => {
  jest.useFakeTimers();
  const sendCommand = jest.spyOn(UIManager, "dispatchViewManagerCommand");
  let isFocused = true;
  const field = { _nativeTag: 8, isFocused: () => isFocused } as unknown as TextInput;
  openKeyboard(field);
  jest.advanceTimersByTime(200);
  expect(sendCommand.mock.calls).toEqual(Array(2).fill([8, "focus", []]));
  isFocused = false;
  jest.runAllTimers();
  expect(sendCommand).toHaveBeenCalledTimes(2);
  jest.useRealTimers();
});
