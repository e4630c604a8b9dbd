import { View } from "react-native";
import { CircleCheck } from "../../ui/icons";
import { NoticeBand } from "../../ui/NoticeBand";

export type Status = { text: string; tone: "green" | "amber" | "red" };

/** What came of the last press. It stands below all that scrolls, so that no button moves under a finger. */
export function StatusLine({ status }: { status: Status | null }) {
  return (
    <View accessibilityLiveRegion="polite">
      {status ? (
        <NoticeBand isFlat {...status} icon={status.tone === "green" ? CircleCheck : undefined} />
      ) : null}
    </View>
  );
}
