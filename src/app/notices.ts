import { notifyLocal } from "../backend/notifications/notifyLocal";
import { readKick } from "../backend/realtime/kick";
import type { WsMessage } from "../backend/realtime/messages";
import { logAndReturn, logIfItFails } from "../base/failures";
import { tr } from "../base/i18n/lookup";
import { rp } from "../base/money/format";
import { isRecord, type JsonRecord, readText } from "../base/reading";
import { getBinding } from "../session/binding";
import { revokeKickedSession } from "../session/forcedEnd";
import { setKickNotice } from "../session/kickNotice";
import { getSession, logout } from "../session/session";
import { storeBackendSoldOut } from "../shop/menu/managedMenu";
import {
  planFollowUpOrder,
  showFollowUpOrder,
  writeFollowUpOrder,
} from "../shop/orders/followUpOrder";
import { activeLines } from "../shop/orders/lines";
import { getOpenBill } from "../shop/orders/openBill";
import { freeTablesInTransaction, reportFreedTables } from "../shop/orders/tableUse";
import { readSaleStatus, storeBackendStatus } from "../shop/sales/backendStatus";
import { pullMaster } from "../sync/pull/pullMaster";

/**
 * Handles a live message of the backend: changes local data, shows a notification or ends the
 * session. Ignores messages whose type it doesn't know.
 */
export function handleLiveMessage(message: WsMessage): void {
  const { type, payload } = message;
  if (!isRecord(payload)) return;
  if (Object.hasOwn(handlers, type)) handlers[type]?.(payload);
  if (/session|kick|takeover|revoke|logout/i.test(type)) handleSessionEnd(payload);
}

/**
 * Whether `handleLiveMessage` shows the notification for this type of message. If so, other code
 * must not show a second one. False for messages that end the session.
 */
export const hasLiveMessageHandler = ({ type }: WsMessage) => Object.hasOwn(handlers, type);

const handlers: Readonly<Record<string, (payload: JsonRecord) => void>> = {
  NEW_SELF_ORDER: ({ tableNo, orderId }) => {
    const body = `${tr("notif_table_prefix")} ${tableNo ?? "-"} · ${orderId ?? ""}`;
    void notifyLocal(tr("notif_online_title"), body, { route: "QelOrder" });
  },

  MENU_SOLDOUT: async ({ menuId: id, soldOut }) => {
    const menuId = readText(id);
    if (menuId === "") return;
    await storeBackendSoldOut(menuId, Number(soldOut) === 1).catch(
      logAndReturn("mark a dish as sold out"),
    );
    const body = `${menuId} - ${tr("ws.soldoutBody")}`;
    void notifyLocal(tr("ws.soldoutTitle"), body, { route: "MenuManagement", menuId });
  },

  ORDER_STATUS: async (payload) => {
    const salesNum = readText(payload.salesNum);
    const status = readText(payload.status);
    if (salesNum === "" || status === "") return;
    await applyOrderStatus(salesNum, status).catch(logAndReturn("store an order's status"));
    const data = { route: "QelOrder", salesNum };
    void notifyLocal(tr("ws.orderTitle"), `${salesNum} - ${status}`, data);
  },

  SELF_ORDER_PAID: ({ orderId, paymentMethod, amount }) => {
    const paid = Number(amount ?? 0);
    const formattedAmount = rp(Number.isFinite(paid) ? paid : 0);
    const body = `${orderId ?? ""} - ${paymentMethod ?? ""} - ${formattedAmount}`;
    void notifyLocal(tr("ws.paidTitle"), body, { route: "QelOrder" });
  },

  SHIFT_NOTICE: ({ message }) => {
    void notifyLocal(tr("ws.shiftTitle"), readText(message), { route: "Shift" });
  },

  FORCE_PULL: async ({ domains }) => {
    const wanted = Array.isArray(domains)
      ? domains.filter((domain): domain is string => typeof domain === "string")
      : undefined;
    const pulled = await pullMaster(wanted).then(
      () => true,
      () => false,
    );
    const body = tr(pulled ? "ws.pullDone" : "ws.pullFail");
    void notifyLocal(tr("sync.title"), body, { route: "Sync" });
  },
};

/**
 * Stores the order status that the backend has sent. If the status ends the sale, dishes that the
 * guests have ordered since the sale was stored become a new order, because the backend doesn't
 * have them.
 */
async function applyOrderStatus(salesNum: string, sentStatus: string): Promise<void> {
  const status = readSaleStatus(sentStatus);
  const isEnd = status === "paid" || status === "void";
  const followUpOrder = isEnd ? await planFollowUpOrder(salesNum, status === "paid") : null;
  let freedTables: readonly string[] = [];
  const hasChanged = await storeBackendStatus(salesNum, status, async (tx) => {
    if (!followUpOrder) return;
    await writeFollowUpOrder(followUpOrder, tx);
    freedTables = await freeTablesInTransaction([followUpOrder.table], tx);
  });
  // The message has no amounts. Until they are pulled, the refund seems to come from this till's
  // drawer.
  if (status === "void" && hasChanged)
    void pullMaster(["sales"]).catch(logAndReturn("fetch the refund of a void sale"));
  if (followUpOrder) showFollowUpOrder(followUpOrder);
  await reportFreedTables(freedTables);
}

/**
 * Signs the user out because the backend has refused the session. The sign-in screen then shows the
 * reason. This also happens after an offline sign-in, since the backend doesn't know that session.
 */
export function endRefusedSession(): void {
  const reason = tr(getSession()?.offline ? "login_back_online" : "login_expired");
  const isOrderOpen = activeLines(getOpenBill()?.lines ?? []).length > 0;
  logout();
  setKickNotice(isOrderOpen ? `${reason} ${tr("login_order_kept")}` : reason);
}

/** Signs the user out and shows them why, if the message ends this device's session. */
function handleSessionEnd(payload: JsonRecord): void {
  const { forMe, userId } = readKick(payload, getSession(), getBinding());
  if (!forMe || !revokeKickedSession(userId || undefined)) return;
  logIfItFails("show why a session has ended", () => setKickNotice(tr("kicked_msg")));
  void notifyLocal(tr("takeover_title"), tr("kicked_msg"), { route: "Login" });
}
