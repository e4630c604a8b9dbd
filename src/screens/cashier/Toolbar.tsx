import { ScrollView, StyleSheet, View } from "react-native";
import { nameGuests } from "../../shop/orders/bill";
import type { OpenBill } from "../../shop/orders/openBill";
import { AppInput } from "../../ui/Input";
import { ChevronDown, Search, X } from "../../ui/icons";
import { joinTexts } from "../../ui/joinTexts";
import { colors, rp, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
import { useBill, useTillSettings } from "../order/useBill";
import { ToolButton } from "./ToolButton";
import type { OrderSteps } from "./useOrderSteps";

type ToolbarProps = {
  open: OpenBill;
  steps: OrderSteps;
  /** null while the search is closed. */
  search: string | null;
  onSearch: (text: string | null) => void;
  onModes: () => void;
  onOngkir: () => void;
};

/** What is set for the whole bill. The search takes the place of a field, so that nothing below it moves. */
export function Toolbar({ open, steps, search, onSearch, onModes, onOngkir }: ToolbarProps) {
  const { t } = useLang();
  const wide = useIsWide();
  const mode = useBill(open, ({ mode: name, table }) => joinTexts([name, table]));
  const ongkir = useBill(open, (bill) => bill.ongkir);
  const voucher = useBill(open, (bill) => bill.voucher);
  const { customItems } = useTillSettings().flags;
  const isSearching = search !== null;

  const modeButton = (
    <ToolButton title={wide ? t("modeTx") : mode} after={ChevronDown} onPress={onModes} />
  );
  const searchField = (
    <AppInput
      autoFocus
      accessibilityLabel={t("searchMenu")}
      placeholder={t("searchMenu")}
      value={search ?? ""}
      onChangeText={onSearch}
      boxStyle={styles.field}
    />
  );
  const searchButton = (
    <ToolButton
      title={isSearching ? t("c_close") : t("searchMenu")}
      icon={isSearching ? X : Search}
      onPress={() => onSearch(isSearching ? null : "")}
    />
  );
  const buttons = (
    <>
      <ToolButton title={t("saved")} onPress={steps.goSaved} />
      {customItems ? (
        <ToolButton title={t("custom")} onPress={() => openRoute("CustomMenu")} />
      ) : null}
      <ToolButton
        title={joinTexts([t("ongkir"), ongkir > 0 && rp(ongkir)], " ")}
        onPress={onOngkir}
      />
      <ToolButton title={voucher?.code ?? t("promo")} isOn={!!voucher} onPress={steps.goPromo} />
    </>
  );

  if (!wide && isSearching) {
    return (
      <View style={[styles.bar, styles.phone]}>
        <View style={styles.grows}>{searchField}</View>
        {searchButton}
      </View>
    );
  }
  return (
    <ScrollView
      horizontal
      keyboardShouldPersistTaps="handled"
      showsHorizontalScrollIndicator={false}
      style={styles.row}
      contentContainerStyle={[styles.bar, wide ? styles.wide : styles.phone]}
    >
      {modeButton}
      {wide ? (
        <View style={styles.grows}>
          {isSearching ? searchField : <CustomerField open={open} />}
        </View>
      ) : null}
      {searchButton}
      {buttons}
    </ScrollView>
  );
}

function CustomerField({ open }: { open: OpenBill }) {
  const { t } = useLang();
  const customer = useBill(open, (bill) => bill.guests.customer);
  return (
    <AppInput
      accessibilityLabel={t("cust_name_ph")}
      placeholder={t("cust_name_ph")}
      value={customer}
      onChangeText={(text) => open.change((bill) => nameGuests(bill, text))}
      boxStyle={styles.field}
    />
  );
}

const styles = StyleSheet.create({
  row: { flexGrow: 0 },
  bar: { flexDirection: "row", gap: 8, paddingVertical: 8 },
  wide: { minWidth: "100%" },
  phone: { paddingHorizontal: 12, paddingBottom: 4 },
  grows: { flexGrow: 1, width: 140 },
  field: { height: 48, paddingHorizontal: 14, borderColor: colors.stroke },
});
