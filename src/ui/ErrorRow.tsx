import type { StyleProp, ViewStyle } from "react-native";
import { NoticeBand } from "./NoticeBand";

/** An error message. Screen readers read it out immediately. */
export function ErrorRow({ text, style }: { text: string; style?: StyleProp<ViewStyle> }) {
  return <NoticeBand tone="red" text={text} style={style} />;
}
