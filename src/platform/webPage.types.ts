import type { ComponentType } from "react";

/**
 * A web page inside the app. It can't leave its place, nor start another app. `onFail`: it can't be shown;
 * a browser doesn't tell of each page that refuses.
 */
export type WebPage = ComponentType<{ url: string; title: string; onFail: () => void }>;
