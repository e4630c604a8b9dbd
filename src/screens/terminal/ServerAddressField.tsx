import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { getCustomBaseUrl, setCustomBaseUrl } from "../../session/server";
import { AppButton } from "../../ui/Button";
import { ErrorRow } from "../../ui/ErrorRow";
import { AppInput } from "../../ui/Input";
import { useLang } from "../../ui/useLang";

type ServerAddressFieldProps = {
  disabled?: boolean;
  /**
   * Called before the address is saved. If it returns false, the address isn't saved. Leave it out
   * if every user may change the address.
   */
  mayTry?: () => Promise<boolean>;
  onSaved: () => void;
};

/** Edits the address of the merchant's own server. */
export function ServerAddressField({ disabled, mayTry, onSaved }: ServerAddressFieldProps) {
  const { t } = useLang();
  const [address, setAddress] = useState(getCustomBaseUrl);
  const [refusal, setRefusal] = useState("");

  const save = async () => {
    if (mayTry && !(await mayTry())) return;
    try {
      setCustomBaseUrl(address);
    } catch (error) {
      return setRefusal(error instanceof Error ? error.message : String(error));
    }
    setRefusal("");
    onSaved();
  };

  return (
    <View style={styles.field}>
      <View style={styles.row}>
        <View style={styles.input}>
          <AppInput
            value={address}
            onChangeText={setAddress}
            editable={!disabled}
            placeholder="https://pos.example.com/api/web"
            accessibilityLabel={t("settings.server")}
            autoCapitalize="none"
            autoCorrect={false}
            keyboardType="url"
            onSubmitEditing={save}
          />
        </View>
        <AppButton
          size="md"
          variant="secondary"
          fullWidth={false}
          disabled={disabled}
          title={t("common.save")}
          onPress={save}
        />
      </View>
      {refusal ? <ErrorRow text={refusal} /> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  field: { gap: 8 },
  row: { flexDirection: "row", alignItems: "center", gap: 8 },
  input: { flex: 1 },
});
