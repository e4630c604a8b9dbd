import { setJSON } from "../../base/store";
import { askingTerminalId, isRemotePhoto, URL_LENGTH } from "../photos/uploadPhoto";
import { createTerminalExpense, type TerminalExpenseInput } from "./terminalExpenses";

/** Money that left the drawer, with its row in `tr_branchexpense`. */
export type ExpensePost = TerminalExpenseInput & { rowId: string };

export type ExpensePostResult = {
  /** The backend has it, from now or from earlier. */
  posted: boolean;
  /** The backend's id; may be empty. */
  serverId: string;
  duplicate: boolean;
  /** The photo that the backend has with it. */
  photoUrl: string;
};

const NOT_POSTED: ExpensePostResult = {
  posted: false,
  serverId: "",
  duplicate: false,
  photoUrl: "",
};

/** Never fails. What was sent twice under one `clientExpenseId` is booked once. */
export async function postExpenseToTerminal({
  rowId,
  photoUrl: photo = "",
  ...expense
}: ExpensePost): Promise<ExpensePostResult> {
  const terminalId = askingTerminalId();
  const clientExpenseId = expense.clientExpenseId.trim();
  if (terminalId === "" || clientExpenseId === "") return NOT_POSTED;
  // What is too long would be cut, and lead nowhere.
  const isUsable = isRemotePhoto(photo) && photo.trim().length <= URL_LENGTH;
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
