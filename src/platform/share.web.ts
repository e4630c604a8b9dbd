import type { CopyText, ShareText } from "./share.types";

/** The platform's share sheet and its clipboard, each null where the app can't use it. */
export const shareText: ShareText | null = null;

// Browsers keep the clipboard from pages that came over an open line.
export const copyText: CopyText | null =
  "clipboard" in navigator ? (text) => navigator.clipboard.writeText(text) : null;
