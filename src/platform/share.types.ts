/** Opens the system's share sheet, from which the user sends the text with another app. */
export type OpenShareSheet = (text: string, title: string) => Promise<void>;

export type CopyText = (text: string) => Promise<void>;
