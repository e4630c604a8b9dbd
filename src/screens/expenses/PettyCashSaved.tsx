/*
 * Confirms a recorded petty cash entry and offers three ways on: its details, the list, or another
 * entry. The parent owns the data and may pass a changed saved value later, once the photo has
 * been sent; the photo and the waiting notice then follow from the new props, as nothing is copied
 * into state here.
 */
import { StyleSheet, View } from "react-native";
import type { PettyCashEntry } from "../../shop/expenses/expenseEntries";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Foot, FullWidthFoot } from "../../ui/Foot";
import { Check, ImageUp } from "../../ui/icons";
import { MoneyText } from "../../ui/Money";
import { NoticeBand } from "../../ui/NoticeBand";
import { ScrollView } from "../../ui/scrolling";
import { colors, rp, useIsWide, wideCenterSm } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
import { EntryPhoto } from "./EntryPhoto";

/**
 * isPhotoWaiting is missing until the outcome of sending is known, and the notice stays hidden
 * during that time.
 */
export type SavedPettyCash = PettyCashEntry & { isPhotoWaiting?: boolean };

type PettyCashSavedProps = { saved: SavedPettyCash; onAgain: () => void };

/** Shown after petty cash was recorded. `onAgain` opens an empty form. */
export function PettyCashSaved({ saved, onAgain }: PettyCashSavedProps) {
  const { t } = useLang();
  const wide = useIsWide();
  // Takes the display flag off, so the details screen gets a plain PettyCashEntry as its route
  // parameter.
  const { isPhotoWaiting, ...entry } = saved;
  const { arus, coa, jumlah, photo } = entry;
  // The direction is told in words because rp(jumlah) below carries no sign: the line reads
  // direction, account, amount.
  const directionText = t(arus === "Masuk" ? "petty_flow_in" : "petty_flow_out");
  // "as const" keeps "onNavy" as a literal type. Without it, the type would widen to string when
  // the props are spread into both buttons.
  const buttonProps = { variant: "onNavy", fullWidth: false, style: styles.low } as const;
  const buttons = (
    <View style={styles.row}>
      <AppButton
        {...buttonProps}
        title={t("petty.detailTitle")}
        onPress={() => openRoute("PettyCashDetail", entry)}
      />
      <AppButton
        {...buttonProps}
        title={t("petty.viewList")}
        onPress={() => openRoute("PettyCash")}
      />
    </View>
  );
  // Runs the parent's callback instead of opening a route, because the form and this page share
  // one screen.
  const again = <AppButton size="xl" title={t("petty.recordAgain")} onPress={onAgain} />;
  // On wide screens the button for another entry becomes the action of a full-width foot.
  // Otherwise it stands below the other two buttons, which share one row equally through flex: 1.
  return (
    <>
      <ScrollView contentContainerStyle={styles.content}>
        <View style={styles.sign}>
          <Check size={40} color={colors.white} />
        </View>
        <AppText accessibilityRole="header" weight="bold" size={26} style={styles.centred}>
          {t("petty.doneTitle")}
        </AppText>
        <MoneyText
          text={[directionText, coa, rp(jumlah)].join(" - ")}
          size={16}
          color={colors.muted}
          style={styles.centred}
        />
        {photo ? (
          <View style={styles.photo}>
            <EntryPhoto isWhole uri={photo} label={t("petty.photo")} size={220} />
          </View>
        ) : null}
        {isPhotoWaiting ? <NoticeBand icon={ImageUp} text={t("expense.photoPending")} /> : null}
      </ScrollView>
      {wide ? (
        <FullWidthFoot action={again}>{buttons}</FullWidthFoot>
      ) : (
        <Foot>
          {buttons}
          {again}
        </Foot>
      )}
    </>
  );
}

/**
 * The radius of 36 is half of the 72 width and height, which makes the sign a circle. flexGrow
 * lets the content fill the screen when it is short and still scroll when it is long.
 */
const styles = StyleSheet.create({
  content: {
    ...wideCenterSm,
    flexGrow: 1,
    alignItems: "center",
    gap: 8,
    padding: 16,
    paddingTop: 40,
  },
  sign: {
    alignItems: "center",
    justifyContent: "center",
    width: 72,
    height: 72,
    marginBottom: 8,
    borderRadius: 36,
    backgroundColor: colors.greenDark,
  },
  centred: { textAlign: "center" },
  photo: { width: 200, marginVertical: 12 },
  row: { flexDirection: "row", gap: 8 },
  low: { flex: 1, height: 48 },
});
