import {
  createContext,
  type ReactNode,
  type RefObject,
  useContext,
  useEffect,
  useLayoutEffect,
  useState,
} from "react";
import { Modal, type ModalProps, StyleSheet, type TextInput, View } from "react-native";
import { openKeyboard } from "../platform/openKeyboard";
import { AboveKeyboard } from "./AboveKeyboard";
import { ClearOfNavigationBar } from "./ClearOfNavigationBar";
import { DoubleTapGuard, useDoubleTapGuard } from "./DoubleTapGuard";

type OverlayProps = {
  /** For screen readers. */
  title?: string;
  /** Called when the user presses the system's Back, or Escape in a browser. */
  onClose?: () => void;
  animationType?: ModalProps["animationType"];
  children: ReactNode;
};

let openOverlayCount = 0;

export const isOverlayOpen = () => openOverlayCount > 0;

/**
 * Whether the window of the surrounding `Overlay` is already visible. False outside an `Overlay`.
 */
const IsShownContext = createContext(false);

/**
 * A window above the whole screen. It is open as long as it is mounted. It dims the screen, unless
 * it slides in: then the dimmed area would move with it.
 */
export function Overlay({ title, onClose, animationType = "fade", children }: OverlayProps) {
  useDoubleTapGuard(title);
  const [isShown, setIsShown] = useState(false);
  useLayoutEffect(() => {
    openOverlayCount += 1;
    return () => {
      openOverlayCount -= 1;
    };
  }, []);
  return (
    <Modal
      transparent
      visible
      animationType={animationType}
      aria-label={title}
      onRequestClose={onClose}
      onShow={() => setIsShown(true)}
    >
      <IsShownContext value={isShown}>
        <View style={[styles.whole, animationType !== "slide" && styles.dim]}>
          <ClearOfNavigationBar>
            <AboveKeyboard>{children}</AboveKeyboard>
          </ClearOfNavigationBar>
        </View>
      </IsShownContext>
      <DoubleTapGuard />
    </Modal>
  );
}

/**
 * Opens the keyboard for a field with `autoFocus` in an `Overlay`. Such a field gets the focus
 * before its window is visible, and Android doesn't open the keyboard then.
 */
export function useKeyboardInOverlay(field: RefObject<TextInput | null>, autoFocus = false): void {
  const isShown = useContext(IsShownContext);
  useEffect(() => {
    if (isShown && autoFocus && field.current) return openKeyboard(field.current);
  }, [isShown, autoFocus, field]);
}

const styles = StyleSheet.create({
  whole: { flex: 1 },
  dim: { backgroundColor: "rgba(16, 24, 69, 0.55)" },
});
