import { StyleSheet } from "react-native";
import { AppInput } from "./Input";
import { colors, radius } from "./theme";

type SearchFieldProps = {
  label: string;
  placeholder?: string;
  search: string;
  onSearch: (text: string) => void;
};

/** A field that filters the list below it. */
export function SearchField({ label, placeholder = label, search, onSearch }: SearchFieldProps) {
  return (
    <AppInput
      accessibilityLabel={label}
      placeholder={placeholder}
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
