import { initDb, run } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { setJSON } from "../../base/store";
import { unitPrinterModule } from "../../platform/printer.unit";
import { setTerminal } from "../../session/binding";
import { fromBase64 } from "../printing/bytes";
import { drainPrintQueue, setTicketReview } from "../printing/printLine";
import { pendingPrintCount } from "../printing/printQueue";
import { persistKitchenStatus } from "./keepTicket";
import { NO_MENU } from "./kitchenMenu";
import { printTicket } from "./printTicket";
import { isPaperWanted } from "./waitingPaper";

test("after an outage of its printer the kitchen gets the papers that it still needs", async () => {
  setLang("id");
  setTerminal({ terminalCode: "K01", branchId: "B001", branchName: "Kemang" });
  setTicketReview(isPaperWanted);
  await initDb();
  const station = { id: "st-1", name: "Dapur", role: "Dapur", conn: "Bluetooth", address: "A" };
  await setJSON("tamboru.printer.stations", [station]);
  unitPrinterModule.printBt = () => Promise.reject(new Error("off"));
  for (const no of ["1", "2", "3", "4", "5"]) {
    const status = no === "5" ? "Selesai" : "Baru";
    await run(
      `INSERT INTO tr_kitchenticket (id, ticketNo, salesNum, status, createdAt, updatedAt)
       VALUES ('kt-' || ?1, ?1, ?1, ?2, '2026-01-01', '2026-01-01')`,
      [no, status],
    );
    const items = [{ name: "Kopi", qty: 1 }];
    const ticket = { id: `kt-${no}`, no, salesNum: no, table: "", mode: "", time: "", items };
    await printTicket({ ...ticket, status, branchId: "" }, NO_MENU, { isQuiet: true });
  }
  await persistKitchenStatus("kt-1", "Selesai");
  await persistKitchenStatus("kt-2", "Batal");
  const hoursAgo = new Date(Date.now() - 3 * 3_600_000).toISOString();
  await run("UPDATE tr_printqueue SET createdAt = ? WHERE target ->> '$.ticket.id' = 'kt-3'", [
    hoursAgo,
  ]);

  const printed: (string | undefined)[] = [];
  unitPrinterModule.printBt = async (_, data) => {
    const text = Buffer.from(fromBase64(data)).toString("latin1");
    printed.push(/Tiket \d/.exec(text)?.[0]);
    return data.length;
  };
  await drainPrintQueue();
  // Somebody wanted the last one although it was served.
  expect(printed).toEqual(["Tiket 4", "Tiket 5"]);
  expect(await pendingPrintCount()).toBe(0);
});
