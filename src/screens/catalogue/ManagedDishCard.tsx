import { memo } from "react";
import { StyleSheet, View } from "react-native";
import type { ManagedDish } from "../../shop/menu/managedMenu";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { MoneyText } from "../../ui/Money";
import { StateTag } from "../../ui/StateTag";
import { SwitchRow } from "../../ui/SwitchRow";
import { colors, radius, rp, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { DishPicture } from "./DishPicture";
import type { ImageState } from "./useManagedMenu";

type ManagedDishCardProps = {
  dish: ManagedDish;
  group: string;
  imageState: ImageState;
  onMark: (id: string, soldOut: boolean) => void;
  onDownload: (id: string) => void;
  onMissing: (id: string) => void;
};

const STATE_TEXTS = {
  ok: "menu.imgOk",
  downloading: "menu.downloading",
  missing: "menu.imgMissing",
} as const;

/**
 * A dish on the menu management screen. Staff can mark it as sold out here. Its name and price
 * can't be changed on this screen.
 */
export const ManagedDishCard = memo(function ManagedDishCard(props: ManagedDishCardProps) {
  const { dish, group, imageState, onMark, onDownload, onMissing } = props;
  const { id, name, price, soldOut, imageUrl } = dish;
  const { t } = useLang();
  const wide = useIsWide();
  const download =
    imageState === "missing" ? (
      <AppButton
        size="sm"
        variant="secondary"
        fullWidth={!wide}
        title={t("menu.downloadImages")}
        accessibilityLabel={`${name}: ${t("menu.downloadImages")}`}
        onPress={() => onDownload(id)}
      />
    ) : null;
  return (
    <View role="group" aria-label={name} style={[styles.card, soldOut && styles.soldOut]}>
      <View style={[styles.row, styles.wraps]}>
        <DishPicture address={imageUrl} state={imageState} onMissing={() => onMissing(id)} />
        <View style={[styles.words, styles.about]}>
          <AppText weight="semibold" size={16} style={styles.name}>
            {name}
          </AppText>
          <MoneyText text={`${group} - ${rp(price)}`} color={colors.muted} style={styles.detail} />
          <AppText size={13} color={colors.muted} style={styles.detail}>
            {t(STATE_TEXTS[imageState])}
          </AppText>
        </View>
        {wide ? download : null}
        {soldOut ? <StateTag tone="no" text={t("menu.soldOut")} /> : null}
      </View>
      <View style={styles.row}>
        <SwitchRow
          label={t("menu.markSold")}
          on={soldOut}
          onPress={() => onMark(id, !soldOut)}
          style={styles.words}
        />
        <AppButton disabled size="sm" fullWidth={false} title={t("common.edit")} />
        <AppButton disabled size="sm" fullWidth={false} title={t("common.delete")} />
      </View>
      {wide ? null : download}
    </View>
  );
});

const styles = StyleSheet.create({
  card: {
    flexGrow: 1,
    gap: 8,
    padding: 12,
    borderRadius: radius.xl,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.card,
  },
  soldOut: { borderColor: colors.red },
  row: { flexDirection: "row", alignItems: "center", gap: 12 },
  wraps: { flexWrap: "wrap" },
  words: { flex: 1 },
  about: { minWidth: 140 },
  name: { lineHeight: 20 },
  detail: { lineHeight: 20 },
});
