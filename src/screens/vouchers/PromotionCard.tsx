/*
 * Draws one promotion as a card with its tag, end date, discount, minimum spend and a button. It
 * keeps no state: a press hands the whole item to `onUse`, and the parent reports a running check
 * back through `isChecked`.
 */
import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { PromoItem } from "../../shop/vouchers/promotionList";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { MoneyText } from "../../ui/Money";
import { Panel } from "../../ui/Panel";
import { StateTag } from "../../ui/StateTag";
import { colors, radius, rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

/**
 * Colours for the tags that have one of their own. A tag that isn't listed gets "navy", so
 * "Member" gives "ok" and a tag such as "Lain" gives "navy". The cast at the lookup only satisfies
 * the type checker, which is why the fallback has to stay.
 */
const TONES = { Ongkir: "info", Member: "ok" } as const;

type PromotionCardProps = {
  item: PromoItem;
  /** True while the app is checking whether this promotion can be used. */
  isChecked: boolean;
  /**
   * Receives the item, so a list can pass the same function to all its cards.
   */
  onUse: (item: PromoItem) => void;
};

export function PromotionCard({ item, isChecked, onUse }: PromotionCardProps) {
  const { t } = useLang();
  // `desc` is left out of the card when it equals `name`, so that the same words don't appear
  // twice.
  const { code, name, desc, amount, minBelanja, sampai, tag } = item;
  return (
    <Panel style={styles.card}>
      <View style={styles.row}>
        <StateTag text={tag} tone={TONES[tag as keyof typeof TONES] ?? "navy"} />
        <AppText size={13} color={colors.muted}>
          {t("validUntil")} {sampai}
        </AppText>
      </View>
      <View style={styles.words}>
        <AppText weight="semibold" size={17} numberOfLines={2} style={styles.name}>
          {name}
        </AppText>
        <MoneyText
          text={fillPlaceholders(t("promoCut"), { a: rp(amount), c: code })}
          weight="bold"
          size={15}
          color={colors.navy}
        />
        {desc === name ? null : (
          <MoneyText text={desc} size={13} color={colors.muted} numberOfLines={2} />
        )}
      </View>
      <View style={styles.row}>
        <MoneyText text={`${t("minSpend")} ${rp(minBelanja)}`} color={colors.muted} />
        <AppButton
          variant="secondary"
          size="md"
          fullWidth={false}
          title={t(isChecked ? "vou_checking_short" : "useAction")}
          accessibilityLabel={`${t("useAction")} ${code}`}
          onPress={() => onUse(item)}
          style={styles.use}
        />
      </View>
    </Panel>
  );
}

/**
 * `words` takes the spare height of a card that is stretched to match its neighbour, which keeps
 * the button row at the bottom.
 */
const styles = StyleSheet.create({
  card: { flex: 1, padding: 14 },
  row: { flexDirection: "row", alignItems: "center", justifyContent: "space-between", gap: 12 },
  words: { flex: 1, gap: 2 },
  name: { lineHeight: 21 },
  use: { width: 140, height: 48, borderRadius: radius.input },
});
