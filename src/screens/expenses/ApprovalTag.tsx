import { Check, Clock } from "../../ui/icons";
import { StateTag } from "../../ui/StateTag";
import { useLang } from "../../ui/useLang";

/** A label that says whether a supervisor has approved the entry. */
export function ApprovalTag({ isApproved }: { isApproved: boolean }) {
  const { t } = useLang();
  return isApproved ? (
    <StateTag tone="ok" icon={Check} text={t("petty.approved")} />
  ) : (
    <StateTag tone="part" icon={Clock} text={t("petty.pending")} />
  );
}
