import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { cleanTypedCount } from "../../base/money/typedAmount";
import { addTable } from "../../shop/tables/editTables";
import { shortTableNo } from "../../shop/tables/tableNumbers";
import { AppButton } from "../../ui/Button";
import { ErrorRow } from "../../ui/ErrorRow";
import { AppInput } from "../../ui/Input";
import { Plus } from "../../ui/icons";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import type { FloorMap } from "./useFloorMap";

export const EMPTY_TABLE_DRAFT = { number: "", seats: "", section: "Dalam" };

type AddTableFormProps = {
  floor: FloorMap;
  /** The typed texts for the new table. */
  draft: typeof EMPTY_TABLE_DRAFT;
  onDraft: (draft: typeof EMPTY_TABLE_DRAFT) => void;
};

export function AddTableForm({ floor, draft, onDraft }: AddTableFormProps) {
  const { tables = [], readAgain } = floor;
  const { t } = useLang();
  const [, run] = useBusy();
  const [warning, setWarning] = useState("");

  const add = async () => {
    const number = shortTableNo(draft.number);
    const seats = Number(draft.seats);
    if (number === "") return setWarning(t("tbl_warn_no"));
    if (seats === 0) return setWarning(t("tbl_warn_cap"));
    if (tables.some(({ no }) => no === number)) {
      return setWarning(fillPlaceholders(t("tbl_warn_exists"), { no: number }));
    }
    setWarning("");
    try {
      await addTable({ number, seats, section: draft.section.trim() || "Dalam" });
    } catch {
      return setWarning(t("shift_db_error"));
    }
    onDraft({ ...draft, number: "", seats: "" });
    readAgain();
  };
  const field = (name: keyof typeof draft, placeholder: string) => ({
    placeholder,
    accessibilityLabel: placeholder,
    value: draft[name],
    onChangeText: (text: string) => onDraft({ ...draft, [name]: text }),
    boxStyle: styles.field,
  });
  return (
    <>
      <View style={styles.row}>
        <View style={styles.half}>
          <AppInput {...field("number", t("tbl_new_no_ph"))} />
        </View>
        <View style={styles.half}>
          <AppInput
            {...field("seats", t("tbl_new_cap_ph"))}
            inputMode="numeric"
            onChangeText={(text) => onDraft({ ...draft, seats: cleanTypedCount(text) })}
          />
        </View>
      </View>
      <AppInput {...field("section", t("tbl_new_sec_ph"))} />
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
