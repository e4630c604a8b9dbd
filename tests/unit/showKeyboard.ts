import { Keyboard, TextInput } from "react-native";

/**
 * Simulates that the system keyboard is open, until the app hides it. `field`: the focused field;
 * null if React Native knows none.
 */
export function showKeyboard(field: object | null = {}): void {
  const mocks = [
    jest.spyOn(Keyboard, "isVisible").mockReturnValue(true),
    jest.spyOn(TextInput.State, "currentlyFocusedInput").mockReturnValue(field as never),
    jest.spyOn(Keyboard, "dismiss").mockImplementation(() => {
      if (field) for (const mock of mocks) mock.mockRestore();
    }),
  ];
}
