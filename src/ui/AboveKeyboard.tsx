import { createContext, type ReactNode, useContext, useEffect, useState } from "react";
import { type FocusEvent, Keyboard, useWindowDimensions, View } from "react-native";
import { WindowInsets } from "./ClearOfNavigationBar";
import { useTapCover } from "./TapCover";

type AboveKeyboardProps = {
  /**
   * Whether another screen or a dialog lies above this one. The keyboard is open for a field up there then, and this
   * one keeps its height.
   */
  isBehind?: () => boolean;
  children: ReactNode;
};

/** The height that is left above the keyboard; null while it is closed or covers nothing. */
const HeightLeft = createContext<number | null>(null);

/**
 * An area that ends above the system's keyboard: Android draws the keyboard over the window, which keeps its size. A
 * scroll view in here gets lower, and Android then scrolls it to the focused field. The navigator puts every screen
 * into such an area and `Overlay` every dialog, so screens need nothing of their own for it.
 */
export function AboveKeyboard({ isBehind, children }: AboveKeyboardProps) {
  const window = useWindowDimensions();
  const navigationBar = useContext(WindowInsets)?.bottom ?? 0;
  const [keyboard, setKeyboard] = useState<number | null>(null);

  const update = () => {
    const height = Keyboard.isVisible() ? (Keyboard.metrics()?.height ?? null) : null;
    if (height === null || !isBehind?.()) setKeyboard(height);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: `update` reads nothing that changes
  useEffect(() => {
    const events = ["keyboardDidShow", "keyboardDidHide"] as const;
    const subscriptions = events.map((event) => Keyboard.addListener(event, update));
    return () => {
      for (const subscription of subscriptions) subscription.remove();
    };
  }, []);

  // React Native tells the height above the navigation bar, where this area ends. It is negative for a floating keyboard,
  // which covers nothing.
  const covered = Math.max(0, keyboard ?? 0);
  const heightLeft = covered > 0 ? window.height - navigationBar - covered : null;
  // A foot that rises with the keyboard can come under the finger that has tapped a field.
  useTapCover(covered);
  return (
    <View
      // The keyboard may have been open for a field of the screen before. Then there is no event for this one.
      onFocus={update}
      style={{ flex: 1, paddingBottom: covered }}
    >
      <HeightLeft value={heightLeft}>{children}</HeightLeft>
    </View>
  );
}

/** Whether the system's keyboard is open for a field of this screen or dialog. */
export const useIsTyping = () => useContext(HeightLeft) !== null;

/** In less, a header and a foot leave no room for a field between them. */
const LEAST_HEIGHT = 300;

/**
 * Whether the keyboard leaves room for little more than one field, as on a phone that lies on its side. Headers and
 * feet are hidden then, until the keyboard closes.
 */
export const useIsCramped = () => (useContext(HeightLeft) ?? LEAST_HEIGHT) < LEAST_HEIGHT;

/**
 * Closes the system's keyboard when a field takes the focus that has keys of its own. Android leaves the keyboard open
 * if it was open for another field.
 */
export function closeKeyboard({ currentTarget: field }: FocusEvent): void {
  if (!Keyboard.isVisible()) return;
  const closing = Keyboard.addListener("keyboardDidHide", () => {
    closing.remove();
    // React Native closes the keyboard by taking the focus away. A keyboard that is connected needs it.
    field.focus();
  });
  Keyboard.dismiss();
}
