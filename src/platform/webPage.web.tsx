import { useEffect } from "react";
import type { WebPage as WebPageType } from "./webPage.types";

export const WebPage: WebPageType = ({ url, title, onFail }) => {
  // A page from the app's own server could access the app from inside the frame, so it isn't shown.
  const isOwn = new URL(url).origin === location.origin;
  useEffect(() => {
    if (isOwn) onFail();
  }, [isOwn, onFail]);
  return isOwn ? null : (
    <iframe
      src={url}
      title={title}
      sandbox="allow-forms allow-popups allow-same-origin allow-scripts"
      style={{ flex: 1, border: 0 }}
    />
  );
};
