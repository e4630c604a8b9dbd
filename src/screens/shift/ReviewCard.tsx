import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { fill } from "../../base/i18n/fill";
import { subscribePendingReview } from "../../shop/drawer/cashSession";
import { approveCount, type CountReview, loadReview } from "../../shop/shifts/countReview";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { AppInput } from "../../ui/Input";
import { Clock } from "../../ui/icons";
import { NoticeBand } from "../../ui/NoticeBand";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { CountRows } from "./CountRows";

/** A count that was far off waits here for a manager's word. Without one there is nothing to see. */
export function ReviewCard() {
  const { t } = useLang();
  const review = usePendingReview();
  const [note, setNote] = useState("");
  const [message, setMessage] = useState<{ tone: "red" | "green" | "amber"; text: string } | null>(
    null,
  );
  const [busy, run] = useBusy();

  const approve = (id: string) =>
    run(async () => {
      setMessage(null);
      const outcome = await approveCount(id, note);
      if (outcome.state === "approved") {
        setNote("");
        setMessage({ tone: "green", text: t("appr_ok") });
      } else if (outcome.state === "queued") {
        setMessage({ tone: "amber", text: t("appr_queued") });
      } else setMessage({ tone: "red", text: outcome.message || t("appr_failed") });
    });

  if (!review) return message ? <NoticeBand {...message} /> : null;
  return (
    <View style={styles.card}>
      <AppText accessibilityRole="header" weight="bold" size={18}>
        {t("appr_title")}
      </AppText>
      <NoticeBand icon={Clock} text={fill(t("appr_desc"), { s: review.sessionId })} />
      {review.count ? <CountRows {...review.count} /> : null}
      <AppInput
        multiline
        accessibilityLabel={t("appr_note_ph")}
        placeholder={t("appr_note_ph")}
        value={note}
        onChangeText={setNote}
        boxStyle={styles.box}
        style={styles.field}
      />
      {message ? <NoticeBand {...message} /> : null}
      <AppButton
        title={t(busy ? "appr_sending" : "appr_btn")}
        disabled={busy || note.trim() === ""}
        onPress={() => approve(review.sessionId)}
      />
    </View>
  );
}

function usePendingReview(): CountReview | null {
  const [review, setReview] = useState<CountReview | null>(null);
  useEffect(() => {
    const read = () => void loadReview().then(setReview);
    read();
    return subscribePendingReview(read);
  }, []);
  return review;
}

const styles = StyleSheet.create({
  card: { gap: 12, marginTop: 12 },
  box: { height: 72 },
  field: { paddingVertical: 12, textAlignVertical: "top" },
});
