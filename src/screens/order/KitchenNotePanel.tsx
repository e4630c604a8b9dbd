import { useState } from "react";
import { StyleSheet, TouchableOpacity, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { ErrorRow } from "../../ui/ErrorRow";
import { AppInput } from "../../ui/Input";
import { joinTexts } from "../../ui/joinTexts";
import { Panel } from "../../ui/Panel";
import { colors, radius } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";

/** Common kitchen notes. They aren't translated, because the kitchen knows them by these words. */
const QUICK_NOTES = [
  "Less Sugar",
  "Less Ice",
  "Extra Pedas",
  "Tanpa MSG",
  "Matang Sempurna",
  "Sambal Pisah",
];

type KitchenNotePanelProps = {
  /** The name of the dish that gets the note. */
  name: string;
  qty: number;
  station: string;
  note: string;
  onNote: (note: string) => void;
  warning: string;
  onSave: () => void;
};

export function KitchenNotePanel({ name, qty, ...props }: KitchenNotePanelProps) {
  const { station, note, onNote, warning, onSave } = props;
  const { t } = useLang();
  const [chosen, setChosen] = useState<readonly string[]>([]);
  const [freeNote, setFreeNote] = useState("");
  const change = (notes: readonly string[], free: string) => {
    setChosen(notes);
    setFreeNote(free);
    onNote(joinTexts([...notes, free.trim()]));
  };
  const toggle = (quick: string) =>
    change(
      chosen.includes(quick) ? chosen.filter((each) => each !== quick) : [...chosen, quick],
      freeNote,
    );
  return (
    <Panel title={t("itemNotes")}>
      <AppText color={colors.muted}>{t("notesHint")}</AppText>
      <AppText weight="semibold" size={15}>
        {fillPlaceholders(t("noteFor"), { name, n: qty })}
      </AppText>
      <View style={styles.notes}>
        {QUICK_NOTES.map((quick) => {
          const isOn = chosen.includes(quick);
          return (
            <TouchableOpacity
              key={quick}
              accessibilityRole="checkbox"
              aria-checked={isOn}
              onPress={() => toggle(quick)}
              style={[styles.note, isOn && styles.on]}
            >
              <AppText weight="semibold" size={15} color={isOn ? colors.white : colors.navy}>
                {quick}
              </AppText>
            </TouchableOpacity>
          );
        })}
      </View>
      <AppInput
        label={t("freeNote")}
        placeholder={t("freeNote")}
        value={freeNote}
        onChangeText={(text) => change(chosen, text)}
        boxStyle={styles.field}
      />
      <View style={styles.preview}>
        <AppText weight="bold" size={13} color={colors.muted}>
          {fillPlaceholders(t("kitchenPreview"), { s: station })}
        </AppText>
        <AppText weight="semibold" size={16}>
          {`${qty}x ${name} - ${note}`}
        </AppText>
      </View>
      {warning ? <ErrorRow text={warning} /> : null}
      <View style={styles.buttons}>
        <AppButton
          variant="secondary"
          size="md"
          fullWidth={false}
          title={t("viewKitchen")}
          onPress={() => openRoute("Kitchen")}
          style={styles.button}
        />
        <AppButton
          variant="navy"
          size="md"
          fullWidth={false}
          title={t("saveNotes")}
          onPress={onSave}
          style={styles.button}
        />
      </View>
    </Panel>
  );
}

const styles = StyleSheet.create({
  notes: { flexDirection: "row", flexWrap: "wrap", gap: 8 },
  note: {
    height: 48,
    paddingHorizontal: 16,
    justifyContent: "center",
    borderRadius: radius.pill,
    borderWidth: 1,
    borderColor: colors.stroke,
  },
  on: { borderColor: colors.navy, backgroundColor: colors.navy },
  field: { height: 48, paddingHorizontal: 14 },
  preview: { gap: 4, padding: 14, borderRadius: radius.lg, backgroundColor: colors.bg },
  buttons: { flexDirection: "row", gap: 8 },
  button: { flex: 1 },
});
