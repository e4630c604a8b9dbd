import { Linking } from "react-native";
import type { OpenInBrowser } from "./openAddress.types";

export const openInBrowser: OpenInBrowser = (url) => {
  Linking.openURL(url).catch(() => {});
};
