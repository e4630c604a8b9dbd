import { createContext, type ReactNode, useContext, useEffect, useState } from "react";
import { type FocusEvent, Keyboard, TextInput, useWindowDimensions, View } from "react-native";
import { WindowInsets } from "./ClearOfNavigationBar";
import { blockLastTapPlace, useDoubleTapGuard } from "./DoubleTapGuard";

type AboveKeyboardProps = {
  /**
   * Whether another screen or a dialog covers this screen. An open keyboard then belongs to a field
   * there, and this area keeps its height.
   */
  isBehind?: () => boolean;
  children: ReactNode;
};

/** The height that is left above the keyboard; null while no keyboard covers the window. */
const HeightLeft = createContext<number | null>(null);

/**
 * An area that ends above the system keyboard. Android draws the keyboard over the window without
 * resizing it. With this area, scroll views become shorter, and Android scrolls them to the focused
 * field. The navigator wraps every screen in such an area and `Overlay` every dialog, so screens
 * don't need it themselves.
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

  // React Native reports the keyboard's height above the navigation bar, where this area ends. It
  // is negative for a floating keyboard, which covers nothing.
  const coveredHeight = Math.max(0, keyboard ?? 0);
  const heightLeft = coveredHeight > 0 ? window.height - navigationBar - coveredHeight : null;
  // The foot moves up with the keyboard, to where the user may just have tapped a field. So a
  // second tap there is blocked.
  useDoubleTapGuard(coveredHeight);
  return (
    <View
      // If the keyboard was already open for a field of the previous screen, this screen gets no
      // keyboard event.
      onFocus={update}
      style={{ flex: 1, paddingBottom: coveredHeight }}
    >
      <HeightLeft value={heightLeft}>{children}</HeightLeft>
    </View>
  );
}

/**
 * Whether the system keyboard covers part of this screen or dialog. A floating keyboard doesn't
 * count.
 */
export const useIsKeyboardOpen = () => useContext(HeightLeft) !== null;

/** The height that a header, one field and a foot need together. */
const MIN_HEIGHT = 300;

/**
 * Whether the keyboard leaves room for little more than one field, as on a phone in landscape.
 * Headers and feet are hidden until the keyboard closes. `needed`: the height that the screen needs
 * if it shows more than one field.
 */
export const useIsHeightCramped = (needed = MIN_HEIGHT) =>
  (useContext(HeightLeft) ?? needed) < needed;

/**
 * Hides the system keyboard if it is open, and calls `act` otherwise. For a tap that would discard
 * what is being typed beside it: many people tap there only to hide the keyboard. `hasTyped`: false
 * if there is nothing to discard. Then the tap always counts.
 */
export function hideKeyboardOr(act: () => void, hasTyped = true): void {
  // React Native can only hide the keyboard if it knows which field has the focus. After a dialog
  // with fields has closed, it may not know that. Then the tap counts, because no tap would hide the
  // keyboard.
  if (hasTyped && Keyboard.isVisible() && TextInput.State.currentlyFocusedInput()) {
    Keyboard.dismiss();
    // Otherwise a quick second tap would count before the keyboard has closed.
    blockLastTapPlace();
  } else act();
}

/**
 * Closes the system keyboard when a field with its own keypad gets the focus. Android would leave
 * it open if it was open for another field. Pass it as the field's `onFocus`.
 */
export function closeKeyboardOnFocus({ currentTarget: field }: FocusEvent): void {
  if (!Keyboard.isVisible()) return;
  const closing = Keyboard.addListener("keyboardDidHide", () => {
    closing.remove();
    // React Native closes the keyboard by removing the focus. The field needs it back, so that a
    // connected hardware keyboard can type.
    field.focus();
  });
  Keyboard.dismiss();
}
