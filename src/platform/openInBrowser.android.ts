import { Linking } from "react-native";
import type { OpenInBrowser } from "./openInBrowser.types";

export const openInBrowser: OpenInBrowser = (url) => {
  Linking.openURL(url).catch(() => {});
};
