import { useCallback, useState } from "react";
import { StyleSheet, View } from "react-native";
import { getBranchId } from "../../session/binding";
import type { BookingRecord } from "../../shop/bookings/bookingRecord";
import { describeCancellation } from "../../shop/bookings/bookings";
import { loadBookingTables } from "../../shop/bookings/bookingTables";
import { hideKeyboardOr } from "../../ui/AboveKeyboard";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { ChevronDown } from "../../ui/icons";
import { NoticeBand } from "../../ui/NoticeBand";
import { SideColumn } from "../../ui/SideColumn";
import { ScrollView } from "../../ui/scrolling";
import { colors, useHasSideColumn } from "../../ui/theme";
import { useDoublePressFilter } from "../../ui/useDoublePressFilter";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { SupervisorApprovalDialog } from "../approval/SupervisorApprovalDialog";
import { ScreenWithDrawerMenu } from "../home/ScreenWithDrawerMenu";
import { BookingFields } from "./BookingFields";
import { BookingListPanel } from "./BookingListPanel";
import { useBookingForm } from "./useBookingForm";
import { DELETE_BOOKING_ACCESS, useBookingList } from "./useBookingList";
import { useScrollToForm } from "./useScrollToForm";

/** Lists the bookings, and has the form that adds and edits them. */
export function BookingScreen() {
  const { t } = useLang();
  const hasSideColumn = useHasSideColumn();
  const [branchId] = useState(getBranchId);
  const { data: tables } = useFreshData(loadBookingTables);
  const list = useBookingList(branchId);
  const [todayOnly, setTodayOnly] = useState(false);
  const form = useBookingForm(branchId, tables ?? [], list.readAgain);
  const { scroller, columnProps, isAtForm, goToForm, onFormLayout } = useScrollToForm();
  // Ignores a quick second tap. Without a side column, the "Save" button appears where the button
  // that scrolls to the form was.
  const ignoreDoublePress = useDoublePressFilter();

  const { edit, hasChanged } = form;
  const editInForm = useCallback(
    (booking: BookingRecord) =>
      hideKeyboardOr(() => {
        edit(booking);
        if (!hasSideColumn) goToForm();
      }, hasChanged),
    [edit, hasChanged, hasSideColumn, goToForm],
  );
  const approve = () => {
    if (list.pending?.id === form.editedId) form.reset();
    list.approvePending();
  };

  const save = (
    <View style={styles.buttons}>
      {form.editedId ? (
        <AppButton
          variant="onNavy"
          fullWidth={false}
          title={t("bok_cancel_edit")}
          onPress={form.reset}
          style={styles.cancel}
        />
      ) : null}
      <AppButton
        size="xl"
        fullWidth={false}
        title={`${t(form.editedId ? "bok_save_changes" : "bok_save")} ›`}
        onPress={() => ignoreDoublePress(form.save)}
        style={styles.save}
      />
    </View>
  );
  const scrollToFormButton = (
    <AppButton
      size="xl"
      icon={ChevronDown}
      title={t(form.editedId ? "bok_edit_title" : "bok_new")}
      onPress={() => ignoreDoublePress(goToForm)}
    />
  );
  const listMessage = list.message ? <NoticeBand isFlat tone="red" text={list.message} /> : null;
  const formMessage = form.warning ? (
    <NoticeBand isFlat tone="red" text={t(form.warning)} />
  ) : form.saved ? (
    <NoticeBand isFlat tone="green" text={`${t("saved")} · ${form.saved}`} />
  ) : null;

  const cards = (
    <BookingListPanel
      branchId={branchId}
      list={list}
      todayOnly={todayOnly}
      onTodayOnly={setTodayOnly}
      editedId={form.editedId}
      onEdit={editInForm}
    />
  );

  return (
    <ScreenWithDrawerMenu title={t("title_booking")}>
      <View style={[styles.body, hasSideColumn && styles.columns]}>
        {hasSideColumn ? (
          <>
            <View style={styles.left}>
              <ScrollView contentContainerStyle={styles.wideContent}>{cards}</ScrollView>
              {listMessage}
            </View>
            <SideColumn
              style={styles.right}
              foot={
                <>
                  {formMessage}
                  <Foot>{save}</Foot>
                </>
              }
            >
              <BookingFields form={form} />
            </SideColumn>
          </>
        ) : (
          <>
            <ScrollView ref={scroller} {...columnProps} contentContainerStyle={styles.content}>
              {cards}
              <View onLayout={onFormLayout} style={styles.form}>
                <BookingFields form={form} />
              </View>
            </ScrollView>
            {isAtForm ? formMessage : listMessage}
            <Foot>{isAtForm ? save : scrollToFormButton}</Foot>
          </>
        )}
      </View>
      <SupervisorApprovalDialog
        visible={list.pending !== null}
        action="cancel"
        refId={list.pending?.id}
        reasonPreset={list.pending ? describeCancellation(list.pending) : ""}
        fallbackAccessKey={DELETE_BOOKING_ACCESS}
        onApproved={approve}
        onCancel={list.dropPending}
      />
    </ScreenWithDrawerMenu>
  );
}

const styles = StyleSheet.create({
  body: { flex: 1 },
  columns: { flexDirection: "row" },
  left: { flex: 680 },
  right: { flex: 600 },
  content: { gap: 8, padding: 12, paddingBottom: 0 },
  wideContent: { gap: 8, padding: 16, paddingTop: 12 },
  form: {
    marginTop: 8,
    marginHorizontal: -12,
    padding: 16,
    backgroundColor: colors.card,
  },
  buttons: { flexDirection: "row", gap: 8 },
  cancel: { flex: 2, height: 64 },
  save: { flex: 3 },
});
