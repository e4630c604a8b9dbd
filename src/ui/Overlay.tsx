import type { ReactNode } from "react";
import { Modal, type ModalProps } from "react-native";
import { ClearOfNavigationBar } from "./ClearOfNavigationBar";
import { TapCover, useTapCover } from "./TapCover";

type OverlayProps = {
  /** For screen readers. */
  title?: string;
  /** The system's back, or Escape in a browser. */
  onClose?: () => void;
  animationType?: ModalProps["animationType"];
  children: ReactNode;
};

/** A window above the whole screen, for as long as it is mounted. */
export function Overlay({ title, onClose, animationType = "fade", children }: OverlayProps) {
  useTapCover(title);
  return (
    <Modal
      transparent
      visible
      animationType={animationType}
      aria-label={title}
      onRequestClose={onClose}
    >
      <ClearOfNavigationBar>{children}</ClearOfNavigationBar>
      <TapCover />
    </Modal>
  );
}
