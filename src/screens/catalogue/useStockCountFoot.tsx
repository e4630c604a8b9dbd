import { type ReactElement, useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { getSession } from "../../session/session";
import { pushStockCount } from "../../shop/stock/pushStockCount";
import type { StockItem } from "../../shop/stock/stockItems";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { Foot } from "../../ui/Foot";
import { NoticeBand } from "../../ui/NoticeBand";
import { colors } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";

type Result = { text: string; tone: "green" | "red" };

/**
 * The foot of the stock screen, with a button that sends the counted stock to the backend. It is a
 * hook, so that the result belongs to the screen and survives a rotation of the tablet.
 */
export function useStockCountFoot(
  items: readonly StockItem[],
  whenStored: () => Promise<unknown>,
): ReactElement {
  const { t } = useLang();
  const [busy, run] = useBusy();
  const [result, setResult] = useState<Result | null>(null);
  const counted = items.map(({ name, stock }) => `${name} ${stock}`).join();
  // Removes the result once the stock differs from what was sent. The effect compares the text of
  // all counts, because a pull may create new objects with the same counts.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => setResult(null), [counted]);
  const send = async (): Promise<Result> => {
    const terminalId = getSession()?.terminalId?.trim();
    if (!terminalId) return { text: t("stock.opnameNoTerminal"), tone: "red" };
    try {
      await whenStored();
      const { submitted, skipped, failed } = await pushStockCount(terminalId, items);
      const counts = { ok: submitted, skip: skipped, fail: failed };
      return {
        text: fillPlaceholders(t("stock.opnameResult"), counts),
        tone: failed ? "red" : "green",
      };
    } catch {
      return { text: t("stock.opnameFailed"), tone: "red" };
    }
  };
  return (
    <View>
      {result ? <NoticeBand isFlat {...result} /> : null}
      <Foot>
        <View style={styles.row}>
          <View style={styles.words}>
            <AppText weight="semibold" size={16} color={colors.white}>
              {t("stock.pushOpname")}
            </AppText>
            <AppText size={13} color={colors.navyTint} style={styles.detail}>
              {t("stock.opnameSub")}
            </AppText>
          </View>
          <AppButton
            size="xl"
            fullWidth={false}
            disabled={busy}
            title={busy ? "…" : t("common.save")}
            accessibilityLabel={`${t("common.save")} - ${t("stock.pushOpname")}`}
            onPress={() =>
              run(async () => {
                setResult(null);
                setResult(await send());
              })
            }
            style={styles.button}
          />
        </View>
      </Foot>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: 12 },
  words: { flex: 1, gap: 2, paddingLeft: 4 },
  detail: { lineHeight: 17 },
  button: { width: 120 },
});
