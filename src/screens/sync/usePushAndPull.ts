import { useState } from "react";
import { loadLastPullTime } from "../../backend/outbox/syncState";
import { retryPendingExpensePhotos } from "../../shop/expenses/retryPendingPhotos";
import { pullMaster } from "../../sync/pull/pullMaster";
import { pushUntilEmpty } from "../../sync/push/pushUntilEmpty";
import { useBusy } from "../../ui/useBusy";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { formatStoredTime } from "./outboxView";

type PushPullMessage = { text: string; tone: "busy" | "good" | "bad" };

type PushResult = Awaited<ReturnType<typeof pushUntilEmpty>>;
type PullResult = Awaited<ReturnType<typeof pullMaster>>;

export type PushPullTexts = {
  /** The message while data is pushed. Leave it out to show none; the same goes for `pulling`. */
  pushing?: string;
  pulling?: string;
  pushed: (result: PushResult) => string;
  pulled: (result: PullResult, time: string) => string;
  /** Returns the message after a failed push. `reason`: the error's own message; can be empty. */
  pushFailed: (reason: string) => string;
  pullFailed: (reason: string) => string;
};

/**
 * Returns functions that push or pull data now, and a message about the last one that was called.
 * Only one of them can run at a time. `texts`: the screen's texts for these messages.
 */
export function usePushAndPull(texts: PushPullTexts, onPushed: () => void) {
  const { lang } = useLang();
  const [busy, run] = useBusy();
  const [action, setAction] = useState<"push" | "pull">("push");
  const [message, setMessage] = useState<PushPullMessage | null>(null);
  const { data: pulledAt, readAgain } = useFreshData(loadLastPullTime);
  const lastPull = pulledAt ? formatStoredTime(pulledAt, lang) : "";

  const runAction = (
    next: typeof action,
    text: string | undefined,
    toFailureText: (reason: string) => string,
    work: () => Promise<void>,
  ) =>
    run(async () => {
      setAction(next);
      setMessage(text ? { text, tone: "busy" } : null);
      try {
        await work();
      } catch (error) {
        setMessage({
          text: toFailureText(error instanceof Error ? error.message : ""),
          tone: "bad",
        });
      }
    });

  const push = () =>
    runAction("push", texts.pushing, texts.pushFailed, async () => {
      const result = await pushUntilEmpty();
      onPushed();
      // Photos of expenses are sent separately, which may take a while.
      void retryPendingExpensePhotos().then(onPushed);
      setMessage({ text: texts.pushed(result), tone: result.failed > 0 ? "bad" : "good" });
    });

  const pull = () =>
    runAction("pull", texts.pulling, texts.pullFailed, async () => {
      const result = await pullMaster();
      const time = formatStoredTime(new Date().toISOString(), lang);
      readAgain();
      setMessage({ text: texts.pulled(result, time), tone: "good" });
    });

  return { running: busy ? action : null, message, lastPull, push, pull };
}
