/*
 * Draws the fields of a new expense from `draft` and hands each edit to the caller through
 * `onChange`. The form keeps no copy of the values and stores nothing itself, so what was typed
 * lasts as long as the caller keeps the draft. The account isn't part of the draft: it comes with
 * its own list and setter in `accounts`.
 */
import { StyleSheet, View } from "react-native";
import { takePhoto } from "../../shop/photos/preparePhoto";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { AppInput } from "../../ui/Input";
import { Camera } from "../../ui/icons";
import { MoneyInput } from "../../ui/MoneyInput";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useSystemBack } from "../../ui/useSystemBack";
import { AccountChoice, type ExpenseAccounts } from "./AccountChoice";
import { EntryPhoto } from "./EntryPhoto";

/**
 * `typed` is the amount as text, as the money field holds it, not a number. `photo` is the image's
 * URI, or empty if there is none.
 */
export type ExpenseDraft = { name: string; typed: string; photo: string };

export const EMPTY_EXPENSE: ExpenseDraft = { name: "", typed: "", photo: "" };

type ExpenseFormProps = {
  draft: ExpenseDraft;
  /**
   * Gets only the field that changed, such as `{ name: "Ice" }`. The caller must merge it into its
   * latest draft, or the other fields are lost.
   */
  onChange: (change: Partial<ExpenseDraft>) => void;
  accounts: ExpenseAccounts;
  onClose: () => void;
};

/** The form for a new expense: name, amount, account, and a photo of the slip. */
export function ExpenseForm({ draft, onChange, accounts, onClose }: ExpenseFormProps) {
  const { t } = useLang();
  const { name, typed, photo } = draft;
  useSystemBack(onClose);
  // If `takePhoto` returns nothing, the draft keeps the photo it had. Only `photo` is passed on,
  // so a name typed while waiting isn't overwritten with an older one.
  const pickPhoto = async () => {
    const newPhoto = await takePhoto();
    if (newPhoto) onChange({ photo: newPhoto });
  };
  return (
    <View style={styles.form}>
      <AppText accessibilityRole="header" weight="bold" size={18}>
        {t("expense.addTitle")}
      </AppText>
      <AppInput
        label={t("expense.name")}
        placeholder={t("expense.namePh")}
        value={name}
        onChangeText={(text) => onChange({ name: text })}
        boxStyle={styles.field}
      />
      <MoneyInput
        label={t("expense.nominal")}
        typed={typed}
        onType={(next) => onChange({ typed: next })}
      />
      <View style={styles.group}>
        <AppText>{t("expense.coa")}</AppText>
        <AccountChoice accounts={accounts} />
      </View>
      <View style={styles.group}>
        <AppText>{t("expense.photo")}</AppText>
        <View style={styles.row}>
          {photo ? <EntryPhoto uri={photo} label={t("expense.photo")} /> : null}
          <AppButton
            variant="secondary"
            fullWidth={false}
            icon={Camera}
            title={t(photo ? "expense.changePhoto" : "expense.takePhoto")}
            onPress={() => void pickPhoto()}
            style={[styles.button, styles.broad]}
          />
          {photo ? (
            <AppButton
              variant="danger"
              fullWidth={false}
              title={t("common.delete")}
              onPress={() => onChange({ photo: "" })}
              style={styles.button}
            />
          ) : null}
        </View>
      </View>
    </View>
  );
}

/**
 * `broad` lets the camera button fill the width that the thumbnail and the delete button leave;
 * without a photo, it takes the whole row.
 */
const styles = StyleSheet.create({
  form: { gap: 14, backgroundColor: colors.card },
  field: { height: 48, paddingHorizontal: 14 },
  group: { gap: 8 },
  row: { flexDirection: "row", alignItems: "center", gap: 8 },
  button: { height: 48, paddingHorizontal: 16 },
  broad: { flex: 1 },
});
