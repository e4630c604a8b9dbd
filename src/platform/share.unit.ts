import type { CopyText, ShareText } from "./share.types";

/** What has been shared. */
export const unitShared: string[] = [];

export const shareText: ShareText | null = async (text) => {
  unitShared.push(text);
};

export const copyText: CopyText | null = null;
