/*
 * Offers the branches, and then the terminals of one branch, as cards in a dialog. Both sheets
 * build their cards from the lists they are given and hand the tapped item back whole through
 * `onChoose`. Loading, and closing after a choice, are left to the caller. `Sheet` supplies the
 * shared frame with the cancel link.
 */
import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import type { BranchInfo, TerminalInfo } from "../../backend/api/terminalApi";
import { Dialog } from "../../ui/Dialog";
import { ChevronRight } from "../../ui/icons";
import { TextLink } from "../../ui/TextLink";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { ChoiceCard } from "../terminal/ChoiceCard";

/**
 * Generic, so that each sheet returns the same kind of item that it lists, and the caller needn't
 * look it up again by id.
 */
type ChoiceProps<Item> = { onChoose: (item: Item) => void; onClose: () => void };

export function BranchSheet(props: ChoiceProps<BranchInfo> & { branches: BranchInfo[] }) {
  const { branches, onChoose, onClose } = props;
  const { t } = useLang();
  return (
    <Sheet title={t("inst_pick_branch")} onClose={onClose}>
      {branches.map((branch) => (
        <ChoiceCard
          key={branch.id}
          letter="C"
          title={branch.name || branch.id}
          sub={branch.id}
          onPress={() => onChoose(branch)}
        >
          <ChevronRight size={20} color={colors.navy} />
        </ChoiceCard>
      ))}
    </Sheet>
  );
}

type TerminalSheetProps = ChoiceProps<TerminalInfo> & {
  branch: BranchInfo;
  terminals: TerminalInfo[];
};

export function TerminalSheet({ branch, terminals, onChoose, onClose }: TerminalSheetProps) {
  const { t } = useLang();
  return (
    <Sheet title={`${t("inst_pick_terminal")}, ${branch.name || branch.id}`} onClose={onClose}>
      {terminals.map((terminal) => {
        // `tag` has to be a string: an empty one adds nothing to the title, but undefined would be
        // joined on as a word. A terminal without a PIN can still be chosen here; its second line
        // merely says so.
        const { terminalId, terminalCode, name, tag, pinSet } = terminal;
        return (
          <ChoiceCard
            key={terminalId}
            letter="T"
            title={(name || terminalCode) + (tag && ` · ${tag}`)}
            sub={pinSet ? terminalCode : `${terminalCode} · ${t("inst_no_pin_set")}`}
            onPress={() => onChoose(terminal)}
          >
            <ChevronRight size={20} color={colors.navy} />
          </ChoiceCard>
        );
      })}
    </Sheet>
  );
}

type SheetProps = { title: string; onClose: () => void; children: ReactNode };

/**
 * The cancel link and the dialog's own way of closing share one handler, so both leave the caller
 * in the same state.
 */
function Sheet({ title, onClose, children }: SheetProps) {
  const { t } = useLang();
  return (
    <Dialog title={title} onClose={onClose} maxWidth={480}>
      <View style={styles.cards}>{children}</View>
      <TextLink title={t("c_cancel")} onPress={onClose} style={styles.cancel} />
    </Dialog>
  );
}

const styles = StyleSheet.create({
  cards: { gap: 10, marginTop: 16 },
  cancel: { alignSelf: "center", marginTop: 8, marginBottom: -8 },
});
