import { useMemo } from "react";
import { StyleSheet, useWindowDimensions, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { TextKey } from "../../base/i18n/lookup";
import {
  type QrisSale,
  qrisAcquirerKey,
  qrisPattern,
  qrisReference,
} from "../../shop/payment/qrisCode";
import { buildSaleQrPayload } from "../../shop/sales/ids";
import { AppText } from "../../ui/AppText";
import { Panel } from "../../ui/Panel";
import { QrCells } from "../../ui/QrCode";
import { colors, radius, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import type { QrisStatus } from "./useQrisStatus";

const HINT_KEYS = {
  waiting: "qris_wait_hint",
  checking: "qris_checking_hint",
  expired: "qris_expired_hint",
  paid: "qris_paid_hint",
} satisfies Record<QrisStatus, TextKey>;

type QrisCardProps = { sale: QrisSale; status: QrisStatus; secondsLeft: number };

/**
 * Shows the reference of a QRIS payment and how long it is valid. The picture above it looks like a
 * QR code, but can't be scanned.
 */
export function QrisCard({ sale, status, secondsLeft }: QrisCardProps) {
  const { t } = useLang();
  const wide = useIsWide();
  const { height } = useWindowDimensions();
  // Limits the code's size, so that all of it is visible without scrolling.
  const size = Math.min(wide ? 320 : 232, height * 0.45);
  const { amount, clientId, salesNum } = sale;
  const pattern = useMemo(() => qrisPattern(amount), [amount]);
  return (
    <Panel style={styles.card}>
      <View style={styles.head}>
        <View>
          <AppText weight="bold" size={24} color={colors.navy} style={styles.mark}>
            QRIS
          </AppText>
          <AppText size={13} color={colors.muted}>
            {t(qrisAcquirerKey(amount))}
          </AppText>
        </View>
        <TimeLeft seconds={secondsLeft} />
      </View>
      {clientId ? (
        <View style={styles.code}>
          <View style={status === "expired" && styles.expired}>
            <QrCells dark={pattern} size={size} label={t("qris_title")} />
          </View>
          <AppText weight="semibold" size={16} style={styles.centred}>
            {t("qris_scan")}
          </AppText>
          <AppText selectable size={12} color={colors.muted} style={styles.centred}>
            {buildSaleQrPayload(clientId, salesNum, amount)}
          </AppText>
        </View>
      ) : (
        <AppText color={colors.muted}>{t("qris_checking")}</AppText>
      )}
      <AppText weight="semibold" size={15} style={styles.centred}>
        {`${qrisReference(amount)} - ${t("qris_valid")}`}
      </AppText>
      <AppText size={15} color={colors.muted} style={styles.hint}>
        {t(HINT_KEYS[status])}
      </AppText>
    </Panel>
  );
}

function TimeLeft({ seconds }: { seconds: number }) {
  const { t } = useLang();
  const isEndingSoon = seconds < 60;
  const time = [Math.floor(seconds / 60), seconds % 60].map((part) =>
    String(part).padStart(2, "0"),
  );
  return (
    <View style={[styles.time, isEndingSoon && styles.shortTime]}>
      <AppText weight="bold" size={16} color={isEndingSoon ? colors.white : colors.navy}>
        {seconds === 0
          ? t("qris_expired")
          : fillPlaceholders(t("qris_left"), { t: time.join(":") })}
      </AppText>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { alignItems: "center" },
  head: {
    alignSelf: "stretch",
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
  },
  mark: { lineHeight: 28, letterSpacing: 1 },
  time: {
    justifyContent: "center",
    height: 36,
    paddingHorizontal: 14,
    borderRadius: radius.pill,
    backgroundColor: colors.paleBlue,
  },
  shortTime: { backgroundColor: colors.red },
  code: { alignItems: "center", gap: 6 },
  expired: { opacity: 0.15 },
  centred: { textAlign: "center" },
  hint: { maxWidth: 600, lineHeight: 21, textAlign: "center" },
});
