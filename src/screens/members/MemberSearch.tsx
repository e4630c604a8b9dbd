import { StyleSheet, TouchableOpacity, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { ChevronRight } from "../../ui/icons";
import { SearchField } from "../../ui/SearchField";
import { colors, radius } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { openRoute, useRouteParams } from "../navigation";
import { isForBill } from "./memberRoutes";

type MemberSearchProps = {
  search: string;
  onSearch: (text: string) => void;
  onAdd: () => void;
};

/** The search field for members, with buttons to scan a member's code or to add a new member. */
export function MemberSearch({ search, onSearch, onAdd }: MemberSearchProps) {
  const { t } = useLang();
  const params = useRouteParams<"Member">();
  const bill = params && isForBill(params) ? params : undefined;
  return (
    <View style={styles.parts}>
      <View style={styles.row}>
        <View style={styles.field}>
          <SearchField
            label={t("mem_search_label")}
            placeholder={t("mem_search_ph")}
            search={search}
            onSearch={onSearch}
          />
        </View>
        <TouchableOpacity
          accessibilityRole="button"
          accessibilityLabel={t("mem_add_new")}
          onPress={onAdd}
          style={styles.add}
        >
          <AppText weight="semibold" size={15} color={colors.navyDark}>
            {t("mem_new")}
          </AppText>
        </TouchableOpacity>
      </View>
      <View style={styles.links}>
        <Link title={t("mem_scan")} onPress={() => openRoute("QrScan", bill)} />
        {/* The payment screen has its own button for vouchers. It warns about what a voucher would
            replace. */}
        {bill?.from === "Pay" ? null : (
          <Link title={t("mem_voucher")} onPress={() => openRoute("Voucher")} />
        )}
      </View>
    </View>
  );
}

function Link({ title, onPress }: { title: string; onPress: () => void }) {
  return (
    <TouchableOpacity accessibilityRole="button" onPress={onPress} style={styles.link}>
      <AppText weight="semibold" size={15} color={colors.blueDark}>
        {title}
      </AppText>
      <ChevronRight size={18} color={colors.blueDark} />
    </TouchableOpacity>
  );
}

const styles = StyleSheet.create({
  // The links are beside the field if there is room for both.
  parts: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", columnGap: 8 },
  row: { flexGrow: 1, flexBasis: 300, flexDirection: "row", alignItems: "center", gap: 8 },
  field: { flex: 1 },
  add: {
    alignItems: "center",
    justifyContent: "center",
    height: 48,
    paddingHorizontal: 14,
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: colors.stroke,
    backgroundColor: colors.card,
  },
  links: { flexDirection: "row", gap: 16 },
  link: { flexDirection: "row", alignItems: "center", gap: 4, height: 44, paddingHorizontal: 4 },
});
