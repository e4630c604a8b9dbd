/** Offers a text to other apps. */
export type ShareText = (text: string, title: string) => Promise<void>;

export type CopyText = (text: string) => Promise<void>;
