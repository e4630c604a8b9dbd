import { StyleSheet, View } from "react-native";
import { CircleCheck } from "../../ui/icons";
import { NoticeBand } from "../../ui/NoticeBand";

export type Status = { text: string; tone: "green" | "amber" | "red" };

/** What came of the last press. It lies over the lower edge, so that no button moves under a finger. */
export function StatusLine({ status }: { status: Status | null }) {
  return (
    <View accessibilityLiveRegion="polite" style={styles.line}>
      {status ? (
        <NoticeBand isFlat {...status} icon={status.tone === "green" ? CircleCheck : undefined} />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  line: { position: "absolute", left: 0, right: 0, bottom: 0 },
});
