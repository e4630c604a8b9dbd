import { type ReactNode, useCallback, useState } from "react";
import { getSession } from "../../session/session";
import { requireAccess } from "../../staff/access/accessRules";
import { SUPERVISOR_ACTION_ORDER_VOID } from "../../staff/access/terminalApproval";
import { SupervisorApprovalDialog } from "../approval/SupervisorApprovalDialog";

const ACCESS_KEY = "order.void";

type VoidRequest = { id: string; apply: () => void };

/**
 * Voiding and restoring a line: at once for whoever may, else a supervisor consents in the dialog. That
 * may take minutes, so what is applied holds for the bill as it is then.
 */
export function useVoidApproval(): {
  /** `id`: of the dish, for the merchant's records. */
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
