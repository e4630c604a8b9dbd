import { StyleSheet, useWindowDimensions, View } from "react-native";
import { setGuestName } from "../../shop/orders/bill";
import type { OpenBillStore } from "../../shop/orders/createOpenBillStore";
import { AppInput } from "../../ui/Input";
import { ChevronDown, Search, X } from "../../ui/icons";
import { joinTexts } from "../../ui/joinTexts";
import { ScrollView } from "../../ui/scrolling";
import { colors, rp, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
import { useOpenBillPart, useTillSettings } from "../order/useOpenBillPart";
import { ToolButton } from "./ToolButton";
import type { CashierActions } from "./useCashierActions";

type ToolbarProps = {
  open: OpenBillStore;
  steps: CashierActions;
  /** The search text; null while the search is closed. */
  search: string | null;
  onSearch: (text: string | null) => void;
  onModes: () => void;
  onOngkir: () => void;
};

/** From this window width on, all buttons fit into one line beside the bill. */
const ONE_LINE_WIDTH = 1240;

/**
 * The buttons above the menu, for example sales mode, search and voucher. An open search field
 * takes the place of the customer's name, or of the other buttons on phones. So the menu doesn't
 * move.
 */
export function Toolbar({ open, steps, search, onSearch, onModes, onOngkir }: ToolbarProps) {
  const { t } = useLang();
  const wide = useIsWide();
  const { width } = useWindowDimensions();
  const hasTwoLines = wide && width < ONE_LINE_WIDTH;
  const buttonStyle = hasTwoLines && [styles.tight, styles.grows];
  const mode = useOpenBillPart(open, ({ mode: name, table }) => joinTexts([name, table]));
  const ongkir = useOpenBillPart(open, (bill) => bill.ongkir);
  const voucher = useOpenBillPart(open, (bill) => bill.voucher);
  const { customItems } = useTillSettings().flags;
  const isSearching = search !== null;

  const modeButton = (
    <ToolButton
      title={wide ? t("modeTx") : mode}
      after={ChevronDown}
      onPress={onModes}
      style={hasTwoLines && styles.tight}
    />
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
      <ToolButton title={t("saved")} onPress={steps.goSaved} style={buttonStyle} />
      {customItems ? (
        <ToolButton
          title={t("custom")}
          onPress={() => openRoute("CustomMenu")}
          style={buttonStyle}
        />
      ) : null}
      <ToolButton
        title={joinTexts([t("ongkir"), ongkir > 0 && rp(ongkir).replace(" ", "\u00a0")], " ")}
        onPress={onOngkir}
        style={[buttonStyle, styles.long]}
      />
      <ToolButton
        title={voucher?.code ?? t("promo")}
        isOn={!!voucher}
        onPress={steps.goPromo}
        style={[buttonStyle, !!voucher && styles.long]}
      />
    </>
  );

  if (wide) {
    const firstButtons = (
      <>
        {modeButton}
        <View style={[styles.grows, styles.broad]}>
          {isSearching ? searchField : <CustomerField open={open} />}
        </View>
      </>
    );
    const otherButtons = (
      <>
        {searchButton}
        {buttons}
      </>
    );
    if (!hasTwoLines) {
      return (
        <View style={styles.bar}>
          {firstButtons}
          {otherButtons}
        </View>
      );
    }
    return (
      <View style={styles.lines}>
        <View style={styles.line}>{firstButtons}</View>
        <View style={styles.line}>{otherButtons}</View>
      </View>
    );
  }
  if (isSearching) {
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
      showsHorizontalScrollIndicator={false}
      style={styles.row}
      contentContainerStyle={[styles.bar, styles.phone]}
    >
      {modeButton}
      {searchButton}
      {buttons}
    </ScrollView>
  );
}

function CustomerField({ open }: { open: OpenBillStore }) {
  const { t } = useLang();
  const customer = useOpenBillPart(open, (bill) => bill.guests.customer);
  return (
    <AppInput
      accessibilityLabel={t("cust_name_ph")}
      placeholder={t("cust_name_ph")}
      value={customer}
      onChangeText={(text) => open.change((bill) => setGuestName(bill, text))}
      boxStyle={styles.field}
    />
  );
}

const styles = StyleSheet.create({
  row: { flexGrow: 0 },
  bar: { flexDirection: "row", gap: 8, paddingVertical: 8 },
  lines: { gap: 8, paddingVertical: 8 },
  line: { flexDirection: "row", gap: 8 },
  tight: { paddingHorizontal: 8 },
  grows: { flexGrow: 1 },
  // The delivery fee or a voucher's code may need two lines.
  long: { flexShrink: 1 },
  phone: { paddingHorizontal: 12, paddingBottom: 4 },
  broad: { width: 140 },
  field: { height: 48, paddingHorizontal: 14, borderColor: colors.stroke },
});
