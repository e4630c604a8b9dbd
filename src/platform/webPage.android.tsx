import { WebView } from "react-native-webview";
import { isWebAddress } from "./webAddress";
import type { WebPage as WebPageType } from "./webPage.types";

export const WebPage: WebPageType = ({ url, onFail }) => (
  <WebView
    source={{ uri: url }}
    // The package hands whatever isn't listed here to the system, which may start another app with it.
    originWhitelist={["*"]}
    onShouldStartLoadWithRequest={(request) => isWebAddress(request.url)}
    // Links that ask for a new window open in this one, and so are judged too.
    setSupportMultipleWindows={false}
    onError={onFail}
  />
);
