import { useIsFocused } from "@react-navigation/native";
import { StyleSheet } from "react-native";
import { CloudOff } from "../../ui/icons";
import { NoticeBand } from "../../ui/NoticeBand";
import { Sheet } from "../../ui/Sheet";
import { SideColumn } from "../../ui/SideColumn";
import { ScrollView } from "../../ui/scrolling";
import { useHasSideColumn, useIsLowWindow } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { SaleFacts } from "./SaleFacts";
import { type SaleActionsProps, SaleFoot, VoidButtons } from "./SaleFoot";

type SaleDetailProps = SaleActionsProps & {
  isOffline: boolean;
  /** Whether the user has just sent the void again, and the backend still hasn't accepted it. */
  hasBeenRefused: boolean;
  onClose: () => void;
};

/** Shows a sale in the side column, or in a sheet on narrow screens. */
export function SaleDetail({ isOffline, hasBeenRefused, onClose, ...actions }: SaleDetailProps) {
  const { t } = useLang();
  const hasSideColumn = useHasSideColumn();
  // In a low window, a sheet has no room for fixed void buttons, so they scroll with the sale.
  const voidsScroll = useIsLowWindow() && !hasSideColumn;
  // A sheet is above all screens. So it is hidden while a screen that was opened from it has the
  // focus.
  const isFocused = useIsFocused();
  const { sale, isUntold } = actions;

  const reason = hasBeenRefused
    ? "hist_void_refused"
    : isOffline
      ? "hist_void_unheard"
      : "hist_void_needs_pin";
  const voidButtons = <VoidButtons {...actions} />;
  const content = (
    <>
      {isUntold ? (
        <NoticeBand tone={hasBeenRefused ? "red" : "amber"} icon={CloudOff} text={t(reason)} />
      ) : null}
      <SaleFacts sale={sale} />
      {voidsScroll ? voidButtons : null}
    </>
  );
  const foot = (
    <>
      {voidsScroll ? null : voidButtons}
      <SaleFoot {...actions} onClose={hasSideColumn ? undefined : onClose} />
    </>
  );
  if (hasSideColumn) return <SideColumn foot={foot}>{content}</SideColumn>;
  if (!isFocused) return null;
  return (
    <Sheet title={sale.no} onClose={onClose}>
      <ScrollView style={styles.scroll} contentContainerStyle={styles.content}>
        {content}
      </ScrollView>
      {foot}
    </Sheet>
  );
}

const styles = StyleSheet.create({
  scroll: { flexGrow: 0, flexShrink: 1 },
  content: { gap: 12, padding: 16 },
});
