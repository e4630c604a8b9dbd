/*
 * Draws one expense in one of two layouts, chosen by useHasWideContent. The approval tag and the
 * Approve button are built once as elements and then placed: side by side in the main line when
 * wide, in a second row when narrow and not yet approved, and the tag alone under the amount when
 * narrow and approved. The row keeps no state; a press on Approve passes the id up through
 * onApprove, and the new status arrives with a new entry.
 */
import { StyleSheet, View } from "react-native";
import type { ExpenseEntry } from "../../shop/expenses/expenseEntries";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { MoneyText } from "../../ui/Money";
import { colors, rp, useHasWideContent } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { ApprovalTag } from "./ApprovalTag";
import { EntryPhoto } from "./EntryPhoto";
import { shortId } from "./shortId";

type ExpenseRowProps = { entry: ExpenseEntry; onApprove: (id: string) => void };

/** An expense in the list. On narrow screens, its Approve button is in a row of its own. */
export function ExpenseRow({ entry, onApprove }: ExpenseRowProps) {
  const { t } = useLang();
  const wide = useHasWideContent();
  const { id, nama, tanggal, coa, jumlah, disetujui, photo } = entry;
  const approvalTag = <ApprovalTag isApproved={disetujui} />;
  // Null once approved, so an approved expense offers no second approval.
  const approveButton = disetujui ? null : (
    <AppButton
      variant="secondary"
      fullWidth={false}
      title={t("petty.approveTxn")}
      onPress={() => onApprove(id)}
      style={[styles.approve, wide ? styles.wideApprove : styles.broad]}
    />
  );
  // Each inner array becomes one line of text. Wide gives one line, "id - tanggal - coa"; narrow
  // gives two, "id" and "tanggal - coa". The first part of each line is also its React key, so the
  // first parts must differ within a row.
  const details = wide ? [[shortId(id), tanggal, coa]] : [[shortId(id)], [tanggal, coa]];
  const main = (
    <View style={styles.main}>
      <View style={styles.photo}>
        {photo ? <EntryPhoto uri={photo} label={`${t("expense.photo")}: ${nama}`} /> : null}
      </View>
      <View style={styles.words}>
        <AppText weight="semibold" size={wide ? 17 : 16} numberOfLines={2}>
          {nama}
        </AppText>
        {details.map((parts) => (
          <AppText key={parts[0]} size={13} color={colors.muted}>
            {parts.join(" - ")}
          </AppText>
        ))}
      </View>
      {wide ? approvalTag : null}
      {wide ? approveButton : null}
      <View style={wide ? styles.amount : styles.end}>
        <MoneyText text={`-${rp(jumlah)}`} weight="semibold" size={17} />
        {wide || !disetujui ? null : approvalTag}
      </View>
    </View>
  );
  // The second row exists only when narrow and unapproved; in the other cases main has already
  // placed the tag.
  return (
    <View style={[styles.row, wide && styles.wideRow]}>
      {main}
      {wide || disetujui ? null : (
        <View style={styles.low}>
          {approvalTag}
          {approveButton}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { gap: 8, padding: 12 },
  wideRow: { minHeight: 71, justifyContent: "center", paddingVertical: 8, paddingHorizontal: 16 },
  main: { flexDirection: "row", alignItems: "center", gap: 14 },
  photo: { width: 48, alignSelf: "flex-start" },
  words: { flex: 1, gap: 1 },
  amount: { minWidth: 104, alignItems: "flex-end" },
  end: { alignSelf: "flex-start", alignItems: "flex-end", gap: 6 },
  low: { flexDirection: "row", alignItems: "center", gap: 8 },
  approve: { height: 44 },
  wideApprove: { paddingHorizontal: 12 },
  broad: { flex: 1 },
});
