import { StyleSheet, View } from "react-native";
import { tCur } from "../../base/i18n/lookup";
import { cleanTypedCount, formatTypedAmount } from "../../base/money/typedAmount";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { ChoiceChips } from "../../ui/ChoiceChips";
import { ErrorRow } from "../../ui/ErrorRow";
import { AppInput } from "../../ui/Input";
import { MoneyText } from "../../ui/Money";
import { Panel } from "../../ui/Panel";
import { colors, rp } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import type { CustomItemState } from "./useCustomItem";

type CustomItemFormProps = {
  item: CustomItemState;
  stations: readonly string[];
  /** The kitchen station that prepares the item. */
  station: string;
  onStation: (station: string) => void;
};

export function CustomItemForm({ item, stations, station, onStation }: CustomItemFormProps) {
  const { t } = useLang();
  const { name, setName, typedPrice, setTypedPrice, typedQty, setTypedQty, price, qty } = item;
  const { added, warning, addToOrder } = item;

  const renderStepButton = (sign: string, by: number) => (
    <AppButton
      variant="secondary"
      fullWidth={false}
      title={sign}
      onPress={() => setTypedQty(String(Math.max(1, qty + by)))}
      style={styles.step}
    />
  );
  return (
    <Panel title={t("customMenuSec")}>
      <AppText color={colors.muted}>{t("customMenuHint")}</AppText>
      {added.length === 0 ? <AppText color={colors.muted}>{t("emptyCustom")}</AppText> : null}
      {added.map((summary, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: items are only added
        <MoneyText key={index} text={`• ${summary}`} weight="medium" />
      ))}
      <AppInput
        label={t("itemName")}
        placeholder={t("custom_name_ph")}
        value={name}
        onChangeText={setName}
        boxStyle={styles.field}
      />
      <View style={styles.row}>
        <View style={styles.grows}>
          <AppInput
            label={tCur("price")}
            placeholder={rp(0)}
            inputMode="decimal"
            value={formatTypedAmount(typedPrice)}
            onChangeText={setTypedPrice}
            boxStyle={styles.field}
          />
        </View>
        {renderStepButton("−", -1)}
        <View style={styles.quantity}>
          <AppInput
            label={t("qty")}
            inputMode="numeric"
            value={typedQty}
            onChangeText={(text) => setTypedQty(cleanTypedCount(text))}
            boxStyle={styles.field}
            style={styles.centred}
          />
        </View>
        {renderStepButton("+", 1)}
      </View>
      <AppText weight="medium" size={15} color={colors.muted}>
        {t("kitchenStation")}
      </AppText>
      <ChoiceChips
        choices={stations}
        labelOf={(each) => each}
        chosen={station}
        onChoose={onStation}
      />
      <MoneyText
        text={`${station} · ${rp(price)} × ${qty} = ${rp(price * qty)}`}
        weight="semibold"
        size={15}
      />
      {warning ? <ErrorRow text={warning} /> : null}
      <AppButton title={t("addToOrder")} onPress={addToOrder} />
    </Panel>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "flex-end", gap: 8 },
  grows: { flex: 1 },
  step: { width: 48, height: 48, borderRadius: 12 },
  quantity: { width: 64 },
  field: { height: 48, paddingHorizontal: 12 },
  centred: { textAlign: "center" },
});
