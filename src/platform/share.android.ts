import { Share } from "react-native";
import type { CopyText, ShareText } from "./share.types";

/** The platform's share sheet and its clipboard, each null where the app can't use it. */
export const shareText: ShareText | null = async (text, title) => {
  await Share.share({ title, message: text });
};

export const copyText: CopyText | null = null;
