import { StyleSheet, View } from "react-native";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { useLang } from "../../ui/useLang";
import type { PayTabView } from "./payTab";

type PayFootProps = Pick<PayTabView, "note" | "add" | "pay"> & { remaining: number };

/** Shows the amount due, and the buttons that take the payment of the chosen tab. */
export function PayFoot({ remaining, note, add, pay }: PayFootProps) {
  const { t } = useLang();
  return (
    <Foot label={t("pay_remaining")} amount={remaining} note={note}>
      <View style={styles.buttons}>
        {add ? (
          <AppButton
            isOnNavy
            variant="onNavy"
            fullWidth={false}
            disabled={add.disabled}
            title={t("pay_add")}
            onPress={add.press}
            style={styles.add}
          />
        ) : null}
        <AppButton
          isOnNavy
          size="xl"
          fullWidth={false}
          disabled={pay.disabled}
          title={pay.title}
          onPress={pay.press}
          style={styles.pay}
        />
      </View>
    </Foot>
  );
}

const styles = StyleSheet.create({
  buttons: { flexDirection: "row", gap: 8 },
  add: { width: 88, height: 64 },
  pay: { flex: 1, paddingHorizontal: 8 },
});
