import { View } from "react-native";
import { CircleCheck } from "../../ui/icons";
import { NoticeBand } from "../../ui/NoticeBand";

export type StatusMessage = { text: string; tone: "green" | "amber" | "red" };

/**
 * Shows the result of the last action. It is below the scrolling part of the screen, so that no
 * button moves when it appears.
 */
export function LastActionResult({ status }: { status: StatusMessage | null }) {
  return (
    <View accessibilityLiveRegion="polite">
      {status ? (
        <NoticeBand isFlat {...status} icon={status.tone === "green" ? CircleCheck : undefined} />
      ) : null}
    </View>
  );
}
