/*
 * Lays out the queue columns, an optional promotion, a note and, if there is an `onCall`, the
 * button for the next number. It keeps no state: a press only runs the callback, and the lists
 * change when the caller passes new ones. The button names the first ticket in preparation, which
 * is also the one that `CustomerDisplayScreen` publishes, so both must go on using the same entry.
 */
import { StyleSheet, View } from "react-native";
import { MAX_DISPLAY_TICKETS, type QueueLists } from "../../shop/displays/queueLists";
import { shownNo } from "../../shop/kitchen/ticket";
import { tillCodeIfAmbiguous } from "../../shop/sales/ids";
import { AppButton } from "../../ui/Button";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { PromotionBand } from "./PromotionBand";
import { QueueColumns } from "./QueueColumns";
import { SecondDisplayNote } from "./SecondDisplayNote";
import { useWallLayout } from "./useWallLayout";

type GuestQueueProps = {
  lists: QueueLists;
  promotion: string;
  /** Called when staff call the next guest. Without it, there is no button for that. */
  onCall?: () => void;
};

/** The queue on a till's own customer display, with a button that calls the next number. */
export function GuestQueue({ lists, promotion, onCall }: GuestQueueProps) {
  const { t } = useLang();
  const { size } = useWallLayout();
  const [next] = lists.preparing;
  // Tickets that are ready are compared too, not only those in preparation. An empty code adds
  // neither text nor a space to the button's title.
  const till = next ? tillCodeIfAmbiguous(next, [...lists.preparing, ...lists.ready]) : "";
  return (
    <>
      <View style={styles.queue}>
        <QueueColumns lists={lists} most={MAX_DISPLAY_TICKETS} />
      </View>
      {promotion ? <PromotionBand text={promotion} /> : null}
      <SecondDisplayNote />
      {onCall ? (
        <View style={[styles.foot, { paddingHorizontal: size(32, 12) }]}>
          <AppButton
            size="xl"
            fullWidth
            disabled={next === undefined}
            title={
              next === undefined
                ? t("disp_all_ready")
                : `${t("disp_call_pre")}${shownNo({ no: next })}${till && ` ${till}`}${t("disp_call_post")}`
            }
            onPress={onCall}
          />
        </View>
      ) : null}
    </>
  );
}

const styles = StyleSheet.create({
  queue: { flex: 1 },
  foot: { padding: 12, borderTopWidth: 1, borderColor: colors.line, backgroundColor: colors.card },
});
