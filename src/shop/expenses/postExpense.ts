import { setJSON } from "../../base/store";
import { isRemotePhoto, MAX_URL_LENGTH, terminalIdForRequests } from "../photos/uploadPhoto";
import { createTerminalExpense, type TerminalExpenseInput } from "./terminalExpenses";

/** Cash that was taken out of the drawer or put into it. `rowId`: its row in `tr_branchexpense`. */
export type ExpensePost = TerminalExpenseInput & { rowId: string };

export type ExpensePostResult = {
  /** The backend has booked the expense, now or earlier. */
  posted: boolean;
  /** The backend's id of the expense; may be empty. */
  serverId: string;
  duplicate: boolean;
  /** The address of the photo that the backend has stored with the expense; may be empty. */
  photoUrl: string;
};

const NOT_POSTED: ExpensePostResult = {
  posted: false,
  serverId: "",
  duplicate: false,
  photoUrl: "",
};

/**
 * Sends an expense to the backend. If it is sent again with the same `clientExpenseId`, it is still
 * booked once. Never rejects.
 */
export async function postExpenseToTerminal({
  rowId,
  photoUrl: photo = "",
  ...expense
}: ExpensePost): Promise<ExpensePostResult> {
  const terminalId = terminalIdForRequests();
  const clientExpenseId = expense.clientExpenseId.trim();
  if (terminalId === "" || clientExpenseId === "") return NOT_POSTED;
  // The backend would cut off a longer address, which then wouldn't work.
  const isUsable = isRemotePhoto(photo) && photo.trim().length <= MAX_URL_LENGTH;
  const input = { ...expense, clientExpenseId, ...(isUsable && { photoUrl: photo }) };
  try {
    const answer = await createTerminalExpense(terminalId, input);
    if (!answer.ok) return NOT_POSTED;
    const { id, duplicate, photoUrl } = answer.data;
    if (id) await setJSON(`tamboru.expense.server.${rowId}`, id);
    return { posted: true, serverId: id, duplicate, photoUrl };
  } catch {
    return NOT_POSTED;
  }
}
