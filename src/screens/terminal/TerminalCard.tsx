import type { TerminalInfo } from "../../backend/api/terminalApi";
import { AppText } from "../../ui/AppText";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { ChoiceCard } from "./ChoiceCard";

type TerminalCardProps = { terminal: TerminalInfo; onPress: () => void };

export function TerminalCard({ terminal, onPress }: TerminalCardProps) {
  const { t } = useLang();
  const { name, terminalCode, tag, pinSet } = terminal;
  return (
    <ChoiceCard
      letter="T"
      title={name || terminalCode}
      sub={tag ? `${terminalCode} · ${tag}` : terminalCode}
      onPress={onPress}
    >
      <AppText weight="medium" size={12} color={pinSet ? colors.navy : colors.faint}>
        {`${pinSet ? "●" : "○"} ${t("terminal_pin_title")}`}
      </AppText>
    </ChoiceCard>
  );
}
