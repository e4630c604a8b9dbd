import type { CopyText, OpenShareSheet } from "./share.types";

/** null: in browsers, the app copies the text instead. */
export const openShareSheet: OpenShareSheet | null = null;

// null if the page wasn't loaded over a secure connection: browsers then refuse access to the
// clipboard.
export const copyText: CopyText | null =
  "clipboard" in navigator ? (text) => navigator.clipboard.writeText(text) : null;
