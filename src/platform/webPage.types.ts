import type { ComponentType } from "react";

/**
 * Shows a web page inside the app. The page can't leave its frame or start another app. `onFail`:
 * called if the page can't be shown. Browsers don't report every such page.
 */
export type WebPage = ComponentType<{ url: string; title: string; onFail: () => void }>;
