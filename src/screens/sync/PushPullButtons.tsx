import { StyleSheet, View } from "react-native";
import { AppButton } from "../../ui/Button";
import { useLang } from "../../ui/useLang";
import type { usePushAndPull } from "./usePushAndPull";

type PushPullButtonsProps = {
  exchange: Pick<ReturnType<typeof usePushAndPull>, "running" | "push" | "pull">;
  /** Makes the push button less prominent, for screens where it isn't the main action. */
  isQuiet?: boolean;
};

/** Two buttons that push and pull data now. Only one of them can run at a time. */
export function PushPullButtons({ exchange, isQuiet }: PushPullButtonsProps) {
  const { t } = useLang();
  const { running, push, pull } = exchange;
  return (
    <View style={styles.row}>
      <AppButton
        size="md"
        variant={isQuiet ? "navy" : "primary"}
        title={t(running === "push" ? "sync.pushing" : "sync.pushNow")}
        disabled={running !== null}
        onPress={push}
        style={styles.button}
      />
      <AppButton
        size="md"
        variant="secondary"
        title={t(running === "pull" ? "sync.pulling" : "sync.pullNow")}
        disabled={running !== null}
        onPress={pull}
        style={styles.button}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", gap: 12, marginTop: 4 },
  button: { flex: 1 },
});
