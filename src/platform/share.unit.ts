import type { CopyText, OpenShareSheet } from "./share.types";

/** The texts that were shared. */
export const unitSharedTexts: string[] = [];

export const openShareSheet: OpenShareSheet | null = async (text) => {
  unitSharedTexts.push(text);
};

export const copyText: CopyText | null = null;
