import { type ReactNode, useCallback, useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { subscribePendingReview } from "../../shop/drawer/cashSession";
import { approveCount, type CountReview, loadCountReview } from "../../shop/shifts/countReview";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { AppInput } from "../../ui/Input";
import { Clock } from "../../ui/icons";
import { NoticeBand } from "../../ui/NoticeBand";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { DrawerCountRows } from "./DrawerCountRows";

type Message = { about: string; tone: "red" | "green" | "amber"; text: string };

/**
 * Returns the card with which a manager approves a drawer's count that differs too much. Several
 * counts are shown one after the other. If there is none, returns the result of the last approval,
 * or null. The typed note and the result survive a rotation of the tablet, which mounts the card
 * anew.
 */
export function useCountReviewCard(): ReactNode {
  const { t } = useLang();
  const { review, readAgain } = usePendingReview();
  const [note, setNote] = useState({ about: "", text: "" });
  const [message, setMessage] = useState<Message | null>(null);
  const [busy, run] = useBusy();

  const approve = (about: string, text: string) =>
    run(async () => {
      setMessage(null);
      const outcome = await approveCount(about, text);
      if (outcome.state === "approved") {
        setMessage({ about, tone: "green", text: t("appr_ok") });
      } else if (outcome.state === "queued") {
        setMessage({ about, tone: "amber", text: t("appr_queued") });
      } else setMessage({ about, tone: "red", text: outcome.message || t("appr_failed") });
      await readAgain();
    });

  const band = message ? <NoticeBand tone={message.tone} text={message.text} /> : null;
  if (!review) return band;
  const { sessionId, count } = review;
  const isForThisCount = message?.about === sessionId;
  const text = note.about === sessionId ? note.text : "";
  return (
    <View style={styles.card}>
      {isForThisCount ? null : band}
      <AppText accessibilityRole="header" weight="bold" size={18}>
        {t("appr_title")}
      </AppText>
      <NoticeBand icon={Clock} text={fillPlaceholders(t("appr_desc"), { s: sessionId })} />
      {count ? <DrawerCountRows {...count} /> : null}
      <AppInput
        multiline
        accessibilityLabel={t("appr_note_ph")}
        placeholder={t("appr_note_ph")}
        value={text}
        onChangeText={(typed) => setNote({ about: sessionId, text: typed })}
        boxStyle={styles.box}
        style={styles.field}
      />
      {isForThisCount ? band : null}
      <AppButton
        title={t(busy ? "appr_sending" : "appr_btn")}
        disabled={busy || text.trim() === ""}
        onPress={() => approve(sessionId, text)}
      />
    </View>
  );
}

function usePendingReview() {
  const [review, setReview] = useState<CountReview | null>(null);
  const readAgain = useCallback(() => loadCountReview().then(setReview), []);
  useEffect(() => {
    void readAgain();
    return subscribePendingReview(() => void readAgain());
  }, [readAgain]);
  return { review, readAgain };
}

const styles = StyleSheet.create({
  card: { gap: 12, marginTop: 12 },
  box: { height: 72 },
  field: { paddingVertical: 12, textAlignVertical: "top" },
});
