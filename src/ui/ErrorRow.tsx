import type { StyleProp, ViewStyle } from "react-native";
import { NoticeBand } from "./NoticeBand";

/** What went wrong, where the user is looking; screen readers say it at once. */
export function ErrorRow({ text, style }: { text: string; style?: StyleProp<ViewStyle> }) {
  return <NoticeBand tone="red" text={text} style={style} />;
}
