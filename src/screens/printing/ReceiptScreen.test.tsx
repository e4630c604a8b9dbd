import { act, fireEvent, render, screen, waitFor } from "@testing-library/react-native";
import { Dimensions } from "react-native";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { GuardedStacks } from "../../app/navigation/GuardedStacks";
import { dismissAppAlert, isAlertOpen } from "../../base/alerts";
import { exec, initDb } from "../../base/db/database";
import { saveMerchantSetting } from "../../base/db/merchantSettings";
import { setLang } from "../../base/i18n/language";
import { setJSON } from "../../base/store";
import { unitPrinterModule } from "../../platform/printer.unit";
import { setTerminal } from "../../session/binding";
import { setDeviceRole } from "../../session/device/deviceRole";
import { changeOpenBill, getOpenBill } from "../../shop/orders/openBill";
import { listSavedBills } from "../../shop/orders/savedBills";
import { drainPrintQueue } from "../../shop/printing/sendPrints";
import { goBack, navigationRef, openRoute } from "../navigation";

const printedReceipts: string[] = [];

beforeAll(async () => {
  await initDb();
  setLang("en");
  setDeviceRole("kasir");
  setTerminal({ terminalCode: "K01", branchId: "7", branchName: "Kemang" });
  await saveMerchantSetting("Receipt", "ShowTax", "0");
  await saveMerchantSetting("Receipt", "FooterText", "Sampai jumpa");
  await setJSON("tamboru.printer.stations", [
    { id: "a", name: "Kasir", role: "Kasir", conn: "Bluetooth", address: "AA", cpl: 32 },
  ]);
  unitPrinterModule.printBt = async (_address, data) =>
    printedReceipts.push(Buffer.from(data, "base64").toString("latin1"));
});

test("the receipt of a paid bill prints once automatically, with the merchant's settings", async () => {
  render(
    <DeviceScreen size={{ width: 1280, height: 800 }}>
      <GuardedStacks loggedIn bound />
    </DeviceScreen>,
  );
  await waitFor(() => expect(navigationRef.isReady()).toBe(true));
  act(() => openRoute("Receipt", { autoPrint: true, no: "S1", total: 50_000, tax: 4_955 }));
  await waitFor(() => expect(printedReceipts).toHaveLength(1));
  expect(printedReceipts[0]).toMatch(/TOTAL +Rp 50\.000/);
  expect(printedReceipts[0]).toContain("Sampai jumpa\n");
  expect(printedReceipts[0]).not.toContain("PPN");
  await screen.findByText("Receipt sent to printer");
  const printing = screen.getByRole("button", { name: "Print" });
  // A second tap right after the payment doesn't print the receipt again.
  fireEvent.press(printing);
  await waitFor(() => expect(printing).toBeEnabled(), { timeout: 3000 });
  expect(printedReceipts).toHaveLength(1);
  fireEvent.press(printing);
  await waitFor(() => expect(printedReceipts).toHaveLength(2));
  // Ignores the time on the receipt, because a minute may have passed.
  const withoutTime = (receipt = "") => receipt.replace(/\b\d\d[.:]\d\d\b/, "");
  expect(withoutTime(printedReceipts[1])).toBe(withoutTime(printedReceipts[0]));

  fireEvent.press(screen.getByRole("button", { name: "+ New Transaction" }));
  await waitFor(() =>
    expect(navigationRef.getRootState()?.routes.map(({ name }) => name)).toEqual([
      "Dashboard",
      "Cashier",
    ]),
  );
});

test("a receipt in the printer's queue is shown as queued until it is printed", async () => {
  render(
    <DeviceScreen size={{ width: 1280, height: 800 }}>
      <GuardedStacks loggedIn bound />
    </DeviceScreen>,
  );
  await waitFor(() => expect(navigationRef.isReady()).toBe(true));
  const { printBt } = unitPrinterModule;
  unitPrinterModule.printBt = () => Promise.reject(new Error("off"));
  act(() => openRoute("Receipt", { autoPrint: true, no: "S7", total: 50_000 }));
  await screen.findByText("Queued");
  unitPrinterModule.printBt = printBt;
  await act(drainPrintQueue);
  screen.getByText("Receipt sent to printer");
  expect(screen.queryByText("Queued")).toBeNull();
});

test("the email dialog of the next sale doesn't show the address typed for the last one, and Back returns to the screen before the receipt", async () => {
  render(
    <DeviceScreen size={{ width: 1280, height: 800 }}>
      <GuardedStacks loggedIn bound />
    </DeviceScreen>,
  );
  await waitFor(() => expect(navigationRef.isReady()).toBe(true));
  const address = () => screen.getByPlaceholderText("name@example.com");
  const openMail = async () => {
    fireEvent.press(await screen.findByRole("button", { name: "Email" }));
  };
  act(() => openRoute("Cashier"));
  act(() => openRoute("Receipt", { no: "S1", total: 50_000 }));
  await openMail();
  fireEvent.changeText(address(), "budi@example.com");
  fireEvent.press(screen.getByRole("button", { name: "Close" }));
  act(() => openRoute("History"));
  act(() => openRoute("Receipt", { no: "S2", total: 20_000 }));
  await screen.findByText("S2");
  await openMail();
  expect(address().props.value).toBe("");
  act(() => void goBack());
  expect(navigationRef.getCurrentRoute()?.name).toBe("History");
});

test.each(["Cashier", "CartDetail", "DineIn", "BillPreview"] as const)(
  "an unpaid bill that is printed on %s is saved when the next order begins",
  async (route) => {
    await exec(`DELETE FROM tr_draftorder; INSERT OR IGNORE INTO tr_shiftlog (id, branchId, status, clockIn)
      VALUES ('s', '7', 'open', '2026')`);
    const tablet = { width: 1280, height: 800, scale: 2, fontScale: 1 };
    Dimensions.set({ window: tablet, screen: tablet });
    render(
      <DeviceScreen size={tablet}>
        <GuardedStacks loggedIn bound />
      </DeviceScreen>,
    );
    await waitFor(() => expect(navigationRef.isReady()).toBe(true));
    const items = [{ id: "m1", name: "Soto", basePrice: 15_000, qty: 1 }];
    act(() => openRoute("Cashier", { mode: "DINE IN", table: "A1" }));
    act(() => changeOpenBill((bill) => ({ ...bill, lines: items })));
    if (route !== "Cashier") act(() => openRoute(route, { items, table: "A1", total: 15_000 }));
    const press = async (name: string) => {
      const button = (await screen.findAllByRole("button", { name })).at(-1);
      await waitFor(() => expect(button).toBeEnabled());
      fireEvent.press(button as never);
    };
    await press("Print Receipt");
    await exec("ALTER TABLE tr_draftorder RENAME TO damaged");
    await press("+ New Transaction");
    await waitFor(() => expect(isAlertOpen()).toBe(true));
    dismissAppAlert();
    expect(getOpenBill()?.lines).toEqual(items);
    await exec("ALTER TABLE damaged RENAME TO tr_draftorder");
    await press("+ New Transaction");
    await waitFor(() => expect(getOpenBill()).toMatchObject({ lines: [], table: "" }));
    await waitFor(async () =>
      expect(await listSavedBills()).toMatchObject([{ items, table: "A1" }]),
    );
  },
);
