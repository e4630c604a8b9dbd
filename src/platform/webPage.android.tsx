import { WebView } from "react-native-webview";
import { isWebAddress } from "./webAddress";
import type { WebPage as WebPageType } from "./webPage.types";

export const WebPage: WebPageType = ({ url, onFail }) => (
  <WebView
    source={{ uri: url }}
    // All addresses are listed, because the package passes any other to Android, which may start
    // another app. The function below refuses those that aren't web pages.
    originWhitelist={["*"]}
    onShouldStartLoadWithRequest={(request) => isWebAddress(request.url)}
    // Opens links for a new window in this view, so that their addresses are checked too.
    setSupportMultipleWindows={false}
    onError={onFail}
  />
);
