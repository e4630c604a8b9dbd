import type { ComponentType } from "react";

export type QrCamera = {
  /** Asks the user, unless they have allowed it before. May fail. */
  allow: () => Promise<boolean>;
  /** What the back camera sees. It tells of a QR code as often as it sees one, and needs no network. */
  View: ComponentType<{ onCode: (code: string) => void }>;
};
