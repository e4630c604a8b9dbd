import { useState } from "react";
import { fill } from "../../base/i18n/fill";
import { pullMaster } from "../../sync/pull/pullMaster";
import { pushThrough } from "../../sync/push/pushThrough";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import { readableTime } from "./outboxView";

export type ExchangeMessage = { text: string; tone: "busy" | "good" | "bad" };

/** Pushing and pulling by hand, one at a time, with what there is to say of it. */
export function useExchange(onPushed: () => void) {
  const { t, lang } = useLang();
  const [busy, run] = useBusy();
  const [action, setAction] = useState<"push" | "pull">("push");
  const [message, setMessage] = useState<ExchangeMessage | null>(null);
  const [lastPull, setLastPull] = useState("");

  const start = (next: typeof action, text: string, failure: string, work: () => Promise<void>) =>
    run(async () => {
      setAction(next);
      setMessage({ text, tone: "busy" });
      try {
        await work();
      } catch (error) {
        const reason = error instanceof Error && error.message ? ` (${error.message})` : "";
        setMessage({ text: failure + reason, tone: "bad" });
      }
    });

  const push = () =>
    start("push", t("sync_push_msg"), t("sync_push_fail"), async () => {
      const { sent, failed } = await pushThrough();
      onPushed();
      setMessage({
        text: fill(t("sync_push_done"), { s: sent, f: failed }),
        tone: failed > 0 ? "bad" : "good",
      });
    });

  const pull = () =>
    start("pull", t("sync_pull_msg"), t("sync_pull_fail"), async () => {
      const { total, per } = await pullMaster();
      const { menu = 0, table = 0, member = 0, voucher = 0 } = per;
      setLastPull(readableTime(new Date().toISOString(), lang));
      setMessage({
        text: fill(t("sync_pull_done"), { t: total, m: menu, tb: table, mb: member, v: voucher }),
        tone: "good",
      });
    });

  return { running: busy ? action : null, message, lastPull, push, pull };
}
