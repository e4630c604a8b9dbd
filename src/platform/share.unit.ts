import type { CopyText, ShareText } from "./share.types";

/** The texts that were shared. */
export const unitSharedTexts: string[] = [];

export const shareText: ShareText | null = async (text) => {
  unitSharedTexts.push(text);
};

export const copyText: CopyText | null = null;
