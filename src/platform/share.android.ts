import { Share } from "react-native";
import type { CopyText, OpenShareSheet } from "./share.types";

/** Opens Android's share sheet. The app doesn't use Android's clipboard, so `copyText` is null. */
export const openShareSheet: OpenShareSheet | null = async (text, title) => {
  await Share.share({ title, message: text });
};

export const copyText: CopyText | null = null;
