import { StyleSheet } from "react-native";
import { AppInput } from "../../ui/Input";
import { colors, radius } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

type SearchFieldProps = { search: string; onSearch: (text: string) => void };

/** Finds a dish by its name. */
export function SearchField({ search, onSearch }: SearchFieldProps) {
  const { t } = useLang();
  return (
    <AppInput
      accessibilityLabel={t("common.searchMenu")}
      placeholder={t("common.searchMenu")}
      value={search}
      onChangeText={onSearch}
      autoCorrect={false}
      returnKeyType="search"
      submitBehavior="blurAndSubmit"
      boxStyle={styles.box}
    />
  );
}

const styles = StyleSheet.create({
  box: { height: 48, paddingHorizontal: 14, borderRadius: radius.lg, borderColor: colors.stroke },
});
