import { type ReactNode, useCallback, useState } from "react";
import { getSession } from "../../session/session";
import { requireAccess } from "../../staff/access/accessRules";
import { SUPERVISOR_ACTION_ORDER_VOID } from "../../staff/access/terminalApproval";
import { SupervisorApprovalDialog } from "../approval/SupervisorApprovalDialog";

const ACCESS_KEY = "order.void";

type VoidRequest = { id: string; apply: () => void };

/**
 * `requestVoid` calls `apply` when a line may be voided or restored: immediately if the signed-in
 * user has the right, else after a supervisor's approval. An approval can take minutes, so `apply`
 * must change the bill as it is by then.
 */
export function useVoidApproval(): {
  /** `id`: the dish's id, which is recorded with the approval. */
  requestVoid: (id: string, apply: () => void) => void;
  dialog: ReactNode;
} {
  const [request, setRequest] = useState<VoidRequest | null>(null);
  const requestVoid = useCallback(async (id: string, apply: () => void) => {
    const session = getSession();
    const user = session?.userId || session?.username || "";
    const access = await requireAccess(user, ACCESS_KEY).catch(() => null);
    if (access?.ok) apply();
    else setRequest({ id, apply });
  }, []);
  return {
    requestVoid,
    dialog: (
      <SupervisorApprovalDialog
        visible={request !== null}
        action={SUPERVISOR_ACTION_ORDER_VOID}
        refId={request?.id}
        fallbackAccessKey={ACCESS_KEY}
        onApproved={() => {
          request?.apply();
          setRequest(null);
        }}
        onCancel={() => setRequest(null)}
      />
    ),
  };
}
