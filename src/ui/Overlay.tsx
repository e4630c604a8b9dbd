import { type ReactNode, useLayoutEffect } from "react";
import { Modal, type ModalProps, StyleSheet } from "react-native";
import { AboveKeyboard } from "./AboveKeyboard";
import { TapCover, useTapCover } from "./TapCover";

type OverlayProps = {
  /** For screen readers. */
  title?: string;
  /** The system's back, or Escape in a browser. */
  onClose?: () => void;
  animationType?: ModalProps["animationType"];
  children: ReactNode;
};

let openOverlays = 0;

export const isOverlayOpen = () => openOverlays > 0;

/** A window above the whole screen, which it dims, for as long as it is mounted. */
export function Overlay({ title, onClose, animationType = "fade", children }: OverlayProps) {
  useTapCover(title);
  useLayoutEffect(() => {
    openOverlays += 1;
    return () => {
      openOverlays -= 1;
    };
  }, []);
  return (
    <Modal
      transparent
      visible
      animationType={animationType}
      aria-label={title}
      onRequestClose={onClose}
    >
      <AboveKeyboard style={styles.dim}>{children}</AboveKeyboard>
      <TapCover />
    </Modal>
  );
}

const styles = StyleSheet.create({ dim: { backgroundColor: "rgba(16, 24, 69, 0.55)" } });
