import type { ReactNode } from "react";
import { StyleSheet } from "react-native";
import type { PrinterStation } from "../../shop/printing/station";
import { AppText } from "../../ui/AppText";
import { AppInput } from "../../ui/Input";
import { Panel } from "../../ui/Panel";
import { colors, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { RoleAndConnectionPicker } from "./RoleAndConnectionPicker";

export type StationForm = Pick<PrinterStation, "name" | "role" | "conn">;

type AddStationFormProps = {
  form: StationForm;
  /** The network address that the new station gets; empty if it isn't connected by LAN. */
  address: string;
  onChange: (form: StationForm) => void;
  onAdd: () => void;
  /** The button that adds the station; null if the screen's foot has it. */
  button: ReactNode;
};

/** Asks for the name, role and connection of a new printer station. */
export function AddStationForm({ form, address, onChange, onAdd, button }: AddStationFormProps) {
  const { t } = useLang();
  const wide = useIsWide();
  return (
    <Panel title={t("printers.addStation")} style={!wide && styles.narrow}>
      <AppInput
        accessibilityLabel={t("printers.stationNamePh")}
        placeholder={t("printers.stationNamePh")}
        value={form.name}
        onChangeText={(name) => onChange({ ...form, name })}
        onSubmitEditing={onAdd}
        boxStyle={styles.field}
      />
      <RoleAndConnectionPicker {...form} onChoose={(choice) => onChange({ ...form, ...choice })} />
      {address ? <AppText weight="medium">{`${form.conn} - ${address}`}</AppText> : null}
      {button}
      <AppText size={13} color={colors.muted} style={styles.note}>
        {t("master.localOnlyNote")}
      </AppText>
    </Panel>
  );
}

const styles = StyleSheet.create({
  narrow: { padding: 12 },
  field: { height: 48 },
  note: { lineHeight: 18 },
});
