import type { ComponentType } from "react";

/**
 * Shows a web page inside the app. The page can't replace the app. On Android, it can't start
 * another app either. `onFail`: called if the page can't be shown. Browsers don't report every such
 * page.
 */
export type WebPage = ComponentType<{ url: string; title: string; onFail: () => void }>;
