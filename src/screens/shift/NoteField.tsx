import { AppInput } from "../../ui/Input";
import { Panel } from "../../ui/Panel";
import { useLang } from "../../ui/useLang";

type NoteFieldProps = { title: string; value: string; onChange: (text: string) => void };

export function NoteField({ title, value, onChange }: NoteFieldProps) {
  const { t } = useLang();
  return (
    <Panel isSmall title={title}>
      <AppInput
        multiline
        accessibilityLabel={title}
        placeholder={t("c_note_opt")}
        value={value}
        onChangeText={onChange}
        boxStyle={{ height: 64 }}
        style={{ paddingVertical: 12, textAlignVertical: "top" }}
      />
    </Panel>
  );
}
