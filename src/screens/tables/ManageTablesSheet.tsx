/*
 * Shows a form for adding tables above a list for deleting them, both working on the `floor` that
 * the caller passes in. The only state held here is the unfinished input of the form:
 * `AddTableForm` receives it as `draft` and hands changes back through `onDraft`.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { Sheet, SheetPage } from "../../ui/Sheet";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { AddTableForm, EMPTY_TABLE_DRAFT } from "./AddTableForm";
import { DeleteTableList } from "./DeleteTableList";
import type { FloorMap } from "./useFloorMap";

type ManageTablesSheetProps = { floor: FloorMap; onClose: () => void };

export function ManageTablesSheet({ floor, onClose }: ManageTablesSheetProps) {
  const { t } = useLang();
  // Stored here, because a rotation of the tablet mounts the sheet's page anew.
  const [draft, setDraft] = useState(EMPTY_TABLE_DRAFT);
  // The sheet has a single page, so leaving the page and closing the sheet are the same step and
  // share `onClose`.
  return (
    <Sheet title={t("tbl_manage_title")} onClose={onClose}>
      <SheetPage title={t("tbl_manage_title")} onLeave={onClose}>
        <View style={styles.words}>
          <AppText size={15}>{t("tbl_manage_hint")}</AppText>
          <AppText size={13} color={colors.muted}>
            {t("master.localOnlyNote")}
          </AppText>
        </View>
        <AddTableForm floor={floor} draft={draft} onDraft={setDraft} />
        <DeleteTableList floor={floor} />
      </SheetPage>
    </Sheet>
  );
}

const styles = StyleSheet.create({ words: { gap: 4, paddingHorizontal: 4 } });
