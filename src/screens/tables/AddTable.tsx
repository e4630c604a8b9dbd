import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { fill } from "../../base/i18n/fill";
import { addTable } from "../../shop/tables/editTables";
import { canonTableNo } from "../../shop/tables/floorPlan";
import { AppButton } from "../../ui/Button";
import { ErrorRow } from "../../ui/ErrorRow";
import { AppInput } from "../../ui/Input";
import { Plus } from "../../ui/icons";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import type { FloorMap } from "./useFloorMap";

export function AddTable({ floor: { tables = [], readAgain } }: { floor: FloorMap }) {
  const { t } = useLang();
  const [, run] = useBusy();
  const [typedNumber, setTypedNumber] = useState("");
  const [typedSeats, setTypedSeats] = useState("");
  const [section, setSection] = useState("Dalam");
  const [warning, setWarning] = useState("");

  const add = async () => {
    const number = canonTableNo(typedNumber);
    const seats = Number(typedSeats);
    if (number === "") return setWarning(t("tbl_warn_no"));
    if (seats === 0) return setWarning(t("tbl_warn_cap"));
    if (tables.some(({ no }) => no === number)) {
      return setWarning(fill(t("tbl_warn_exists"), { no: number }));
    }
    setWarning("");
    try {
      await addTable({ number, seats, section: section.trim() || "Dalam" });
    } catch {
      return setWarning(t("shift_db_error"));
    }
    setTypedNumber("");
    setTypedSeats("");
    readAgain();
  };
  const field = (placeholder: string, value: string, onChangeText: (text: string) => void) => ({
    placeholder,
    accessibilityLabel: placeholder,
    value,
    onChangeText,
    boxStyle: styles.field,
  });
  return (
    <>
      <View style={styles.row}>
        <View style={styles.half}>
          <AppInput {...field(t("tbl_new_no_ph"), typedNumber, setTypedNumber)} />
        </View>
        <View style={styles.half}>
          <AppInput
            {...field(t("tbl_new_cap_ph"), typedSeats, (text) =>
              setTypedSeats(text.replace(/\D/g, "")),
            )}
            inputMode="numeric"
          />
        </View>
      </View>
      <AppInput {...field(t("tbl_new_sec_ph"), section, setSection)} />
      {warning ? <ErrorRow text={warning} /> : null}
      <AppButton
        icon={Plus}
        title={t("tbl_add_table").replace(/^＋ /, "")}
        onPress={() => void run(add)}
      />
    </>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", gap: 8 },
  half: { flex: 1 },
  field: { height: 48, paddingHorizontal: 14 },
});
