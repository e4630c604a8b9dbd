import { useSyncExternalStore } from "react";
import { whenRestored } from "../../backend/outbox/outbox";
import { listRefusedPayments } from "../../backend/outbox/unsentItems";
import { onEntryTried } from "../../sync/push/pushOutcome";
import { NoticeBand } from "../../ui/NoticeBand";
import { useLang } from "../../ui/useLang";
import { openRoute } from "../navigation";
import { refusedPaymentsText } from "./outboxView";

const subscribe = (onChange: () => void) => {
  void whenRestored().then(onChange);
  return onEntryTried(onChange);
};

/** Names the sales with payments that the backend has refused, until staff have corrected them. */
export function RefusedPaymentsNotice() {
  const { lang } = useLang();
  const text = useSyncExternalStore(subscribe, () => {
    const refused = listRefusedPayments();
    return refused.length > 0 ? refusedPaymentsText(refused, lang) : "";
  });
  return text ? (
    <NoticeBand isFlat tone="red" text={text} onPress={() => openRoute("Sync")} />
  ) : null;
}
