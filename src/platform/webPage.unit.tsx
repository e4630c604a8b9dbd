import { Text } from "react-native";
import type { WebPage as WebPageType } from "./webPage.types";

/** Shows the address in place of the page. */
export const WebPage: WebPageType = ({ url, onFail }) => <Text onPress={onFail}>{url}</Text>;
