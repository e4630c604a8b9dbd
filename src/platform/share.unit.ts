import type { CopyText, ShareText } from "./share.types";

/** The texts that were shared. */
export const unitShared: string[] = [];

export const shareText: ShareText | null = async (text) => {
  unitShared.push(text);
};

export const copyText: CopyText | null = null;
