import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { enqueueSync } from "../../backend/outbox/outbox";
import { noteServerContact } from "../../backend/outbox/syncState";
import { fill } from "../../base/i18n/fill";
import { cashApproveBe } from "../../shop/shifts/cashRegister";
import { getPendingReviewSid, subscribePendingReview } from "../../shop/shifts/cashSession";
import { type DrawerCount, findDrawerCount } from "../../shop/shifts/shiftDrawer";
import { cashApprovePayload, shouldQueueW1 } from "../../shop/shifts/workforceOperations";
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
      const result = await cashApproveBe(id, note.trim());
      if (result.ok) {
        noteServerContact();
        setNote("");
        return setMessage({ tone: "green", text: t("appr_ok") });
      }
      if (!shouldQueueW1(result)) {
        return setMessage({ tone: "red", text: result.message || t("appr_failed") });
      }
      enqueueSync("other", cashApprovePayload(id, note));
      setMessage({ tone: "amber", text: t("appr_queued") });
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

type Review = { sessionId: string; count: DrawerCount | null };

async function loadReview(): Promise<Review | null> {
  const sessionId = await getPendingReviewSid();
  if (!sessionId) return null;
  return { sessionId, count: await findDrawerCount(sessionId).catch(() => null) };
}

function usePendingReview(): Review | null {
  const [review, setReview] = useState<Review | null>(null);
  useEffect(() => {
    let shown = true;
    const read = () => void loadReview().then((next) => shown && setReview(next));
    read();
    const stop = subscribePendingReview(read);
    return () => {
      shown = false;
      stop();
    };
  }, []);
  return review;
}

const styles = StyleSheet.create({
  card: { gap: 12, marginTop: 12 },
  box: { height: 72 },
  field: { paddingVertical: 12, textAlignVertical: "top" },
});
