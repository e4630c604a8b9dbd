import { StyleSheet, View } from "react-native";
import { AppButton } from "../../ui/Button";
import { useLang } from "../../ui/useLang";
import type { useExchange } from "./useExchange";

type ExchangeButtonsProps = {
  exchange: Pick<ReturnType<typeof useExchange>, "running" | "push" | "pull">;
  /** Beside other settings it is not the next step. */
  isQuiet?: boolean;
};

/** The two ways to meet the backend now, one at a time. */
export function ExchangeButtons({ exchange, isQuiet }: ExchangeButtonsProps) {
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
