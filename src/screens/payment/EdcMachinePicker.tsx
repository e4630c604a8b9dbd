import { StyleSheet, View } from "react-native";
import { AppText } from "../../ui/AppText";
import { SegmentedControl } from "../../ui/ChoiceChips";
import { Panel } from "../../ui/Panel";
import { SideBySide } from "../../ui/SideBySide";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";

const BANKS = ["BCA", "Mandiri", "BRI"] as const;
const MACHINES = ["EDC-01", "EDC-02"] as const;

/** The bank and the card machine (EDC) with which the card was charged. */
export type EdcMachineChoice = { bank: (typeof BANKS)[number]; machine: (typeof MACHINES)[number] };

type EdcMachinePickerProps = {
  chosen: EdcMachineChoice;
  onChoose: (change: Partial<EdcMachineChoice>) => void;
};

export function EdcMachinePicker({ chosen, onChoose }: EdcMachinePickerProps) {
  const { t } = useLang();
  return (
    <Panel title={t("edc_machine")}>
      <SideBySide>
        <Choice
          label={t("edc_bank")}
          choices={BANKS}
          chosen={chosen.bank}
          onChoose={(bank) => onChoose({ bank })}
        />
        <Choice
          label={t("edc_terminal")}
          choices={MACHINES}
          chosen={chosen.machine}
          onChoose={(machine) => onChoose({ machine })}
        />
      </SideBySide>
    </Panel>
  );
}

type ChoiceProps<Name extends string> = {
  label: string;
  choices: readonly Name[];
  chosen: Name;
  onChoose: (name: Name) => void;
};

function Choice<Name extends string>({ label, ...choice }: ChoiceProps<Name>) {
  return (
    <View style={styles.choice}>
      <AppText size={13} color={colors.muted}>
        {label}
      </AppText>
      <SegmentedControl {...choice} labelOf={(name) => name} />
    </View>
  );
}

const styles = StyleSheet.create({ choice: { gap: 6 } });
