import { useIsFocused } from "@react-navigation/native";
import { ScrollView, StyleSheet } from "react-native";
import { CloudOff } from "../../ui/icons";
import { NoticeBand } from "../../ui/NoticeBand";
import { Paper } from "../../ui/Paper";
import { Sheet } from "../../ui/Sheet";
import { useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { SaleActions, type SaleActionsProps } from "./SaleActions";
import { SaleFacts } from "./SaleFacts";

/** The text table has no words for these. */
const ownTexts = {
  id: {
    untold: "Merchant belum menerima void ini. Perlu PIN manajer.",
    unheard: "Merchant belum tahu void ini. Akan dikirim saat jaringan kembali.",
    refused: "Merchant masih belum menerima void ini. Periksa jaringan dan PIN, lalu coba lagi.",
  },
  en: {
    untold: "The merchant has not taken this void yet. It needs a manager's PIN.",
    unheard: "The merchant has not heard of this void yet. It is sent when the network is back.",
    refused:
      "The merchant still has not taken this void. Check the network and the PIN, then try again.",
  },
};

type SaleDetailProps = SaleActionsProps & {
  isOffline: boolean;
  /** It was tried again just now. */
  hasBeenRefused: boolean;
  onClose: () => void;
};

/** The paper beside the list; on phones it rises above it. */
export function SaleDetail({ isOffline, hasBeenRefused, onClose, ...actions }: SaleDetailProps) {
  const { lang } = useLang();
  const wide = useIsWide();
  // A sheet lies above all screens, also those that are opened from it.
  const isInFront = useIsFocused();
  const { sale, isUntold } = actions;

  const texts = ownTexts[lang];
  const reason = hasBeenRefused ? texts.refused : isOffline ? texts.unheard : texts.untold;
  const content = (
    <>
      {isUntold ? (
        <NoticeBand tone={hasBeenRefused ? "red" : "amber"} icon={CloudOff} text={reason} />
      ) : null}
      <SaleFacts sale={sale} />
    </>
  );
  if (wide) return <Paper foot={<SaleActions {...actions} />}>{content}</Paper>;
  if (!isInFront) return null;
  return (
    <Sheet title={sale.no} onClose={onClose}>
      <ScrollView style={styles.scroll} contentContainerStyle={styles.content}>
        {content}
      </ScrollView>
      <SaleActions {...actions} onClose={onClose} />
    </Sheet>
  );
}

const styles = StyleSheet.create({
  scroll: { flexGrow: 0, flexShrink: 1 },
  content: { gap: 12, padding: 16 },
});
