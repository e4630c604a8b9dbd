import { StyleSheet } from "react-native";
import { cleanTypedCount } from "../../base/money/typedAmount";
import { describeRounding } from "../../shop/posConfig/merchantRounding";
import type { StockOptions } from "../../shop/stock/stockOptions";
import { AppText } from "../../ui/AppText";
import { AppInput } from "../../ui/Input";
import { Panel } from "../../ui/Panel";
import { SwitchRow } from "../../ui/SwitchRow";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import type { StockScreenData } from "./useStock";

type StockSettingsProps = Pick<StockScreenData, "options" | "rounding"> & {
  onChange: (change: Partial<StockOptions>) => void;
};

const LIMIT_DIGITS = 4;

/**
 * The stock settings that apply to all dishes, for example the low-stock warning. A change isn't
 * sent to the backend, whose own settings can replace it later.
 */
export function StockSettings({ options, rounding, onChange }: StockSettingsProps) {
  const { t } = useLang();
  const { trackStock, lowWarn, lowLimit, allowSellEmpty, onlineSync } = options;
  const note = (text: string) => (
    <AppText size={13} color={colors.muted} style={styles.note}>
      {text}
    </AppText>
  );
  return (
    <>
      <Panel title={t("stock.tracking")}>
        <SwitchRow
          label={t("stock.trackMenu")}
          on={trackStock}
          onPress={() => onChange({ trackStock: !trackStock })}
        />
        <SwitchRow
          label={t("stock.lowWarn")}
          on={lowWarn}
          onPress={() => onChange({ lowWarn: !lowWarn })}
        />
        <AppInput
          label={t("stock.lowLimit")}
          placeholder="5"
          inputMode="numeric"
          value={lowLimit}
          onChangeText={(text) =>
            onChange({ lowLimit: cleanTypedCount(text).slice(0, LIMIT_DIGITS) })
          }
          boxStyle={styles.limit}
        />
        {note(t("stock.lowLimitManaged"))}
        <SwitchRow
          label={t("stock.sellEmpty")}
          on={allowSellEmpty}
          onPress={() => onChange({ allowSellEmpty: !allowSellEmpty })}
        />
        {rounding ? note(describeRounding(t("stock.roundInfo"), rounding)) : null}
      </Panel>
      <Panel title={t("stock.online")}>
        {note(t("stock.onlineSub"))}
        <SwitchRow
          label={t("stock.syncOnline")}
          on={onlineSync}
          onPress={() => onChange({ onlineSync: !onlineSync })}
        />
        {note(t("master.localOnlyNote"))}
      </Panel>
    </>
  );
}

const styles = StyleSheet.create({
  note: { lineHeight: 18 },
  limit: { height: 48 },
});
