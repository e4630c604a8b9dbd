import { notifyLocal } from "../backend/notifications/notifyLocal";
import { readKick } from "../backend/realtime/kick";
import type { WsMessage } from "../backend/realtime/messages";
import { ignoreFailure, noteFailure } from "../base/failures";
import { tr } from "../base/i18n/lookup";
import { rp } from "../base/money/format";
import { isRecord, type JsonRecord, readText } from "../base/reading";
import { getBinding } from "../session/binding";
import { revokeKickedSession } from "../session/forcedEnd";
import { setKickNotice } from "../session/kickNotice";
import { getSession, logout } from "../session/session";
import { keepHeardSoldOut } from "../shop/menu/managedMenu";
import { activeLines } from "../shop/orders/lines";
import { followNext, planNext, writeNext } from "../shop/orders/nextOrder";
import { getOpenBill } from "../shop/orders/openBill";
import { tellFreed, writeFreed } from "../shop/orders/tableUse";
import { keepHeardStatus } from "../shop/sales/heardStatus";
import { pullMaster } from "../sync/pull/pullMaster";

/** Messages that change local data or the session, or that only need to be shown. */
export function handleNotice(message: WsMessage): void {
  const { type, payload } = message;
  if (!isRecord(payload)) return;
  if (Object.hasOwn(handlers, type)) handlers[type]?.(payload);
  if (/session|kick|takeover|revoke|logout/i.test(type)) handleSessionEnd(payload);
}

/** Whether such a message is announced here, if at all. */
export const hasOwnNotice = ({ type }: WsMessage) => Object.hasOwn(handlers, type);

const handlers: Readonly<Record<string, (payload: JsonRecord) => void>> = {
  NEW_SELF_ORDER: ({ tableNo, orderId }) => {
    const body = `${tr("notif_table_prefix")} ${tableNo ?? "-"} · ${orderId ?? ""}`;
    void notifyLocal(tr("notif_online_title"), body, { route: "QelOrder" });
  },

  MENU_SOLDOUT: async ({ menuId: id, soldOut }) => {
    const menuId = readText(id);
    if (menuId === "") return;
    await keepHeardSoldOut(menuId, Number(soldOut) === 1).catch(noteFailure("sell out a dish"));
    const body = `${menuId} - ${tr("ws.soldoutBody")}`;
    void notifyLocal(tr("ws.soldoutTitle"), body, { route: "MenuManagement", menuId });
  },

  ORDER_STATUS: async (payload) => {
    const salesNum = readText(payload.salesNum);
    const status = readText(payload.status);
    if (salesNum === "" || status === "") return;
    await heedStatus(salesNum, status).catch(noteFailure("keep an order's status"));
    const data = { route: "QelOrder", salesNum };
    void notifyLocal(tr("ws.orderTitle"), `${salesNum} - ${status}`, data);
  },

  SELF_ORDER_PAID: ({ orderId, paymentMethod, amount }) => {
    const paid = Number(amount ?? 0);
    const sum = rp(Number.isFinite(paid) ? paid : 0);
    const body = `${orderId ?? ""} - ${paymentMethod ?? ""} - ${sum}`;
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

/** He may have ended the sale himself, and knows nothing of what was ordered since its guests began to pay. */
async function heedStatus(salesNum: string, status: string): Promise<void> {
  const isEnd = status === "paid" || status === "void";
  const next = isEnd ? await planNext(salesNum, status === "paid") : null;
  let freed: readonly string[] = [];
  await keepHeardStatus(salesNum, status, async (tx) => {
    if (!next) return;
    await writeNext(next, tx);
    freed = await writeFreed([next.table], tx);
  });
  if (next) followNext(next);
  await tellFreed(freed);
}

/** The backend doesn't know the session, as when somebody has signed in without it. */
export function endRefusedSession(): void {
  const reason = tr(getSession()?.offline ? "login_back_online" : "login_expired");
  const isOrderOpen = activeLines(getOpenBill()?.lines ?? []).length > 0;
  logout();
  setKickNotice(isOrderOpen ? `${reason} ${tr("login_order_kept")}` : reason);
}

/** Somebody else has taken the terminal, or the backend ended the session. */
function handleSessionEnd(payload: JsonRecord): void {
  const { forMe, userId } = readKick(payload, getSession(), getBinding());
  if (!forMe || !revokeKickedSession(userId || undefined)) return;
  ignoreFailure("say why a session has ended", () => setKickNotice(tr("kicked_msg")));
  void notifyLocal(tr("takeover_title"), tr("kicked_msg"), { route: "Login" });
}
