import { act, fireEvent, render, screen } from "@testing-library/react-native";
import { Dimensions } from "react-native";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { showKeyboard } from "../../../tests/unit/showKeyboard";
import { GuardedStacks } from "../../app/navigation/GuardedStacks";
import { whenRestored } from "../../backend/outbox/outbox";
import { appAlert } from "../../base/alerts";
import { exec, initDb, withTransaction } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { dbNowInTz } from "../../base/time/format";
import { setCachedTimezone } from "../../base/time/zone";
import { setAppActive } from "../../platform/appState.unit";
import { setTerminal } from "../../session/binding";
import { setDeviceRole } from "../../session/device/deviceRole";
import { changeBookings, loadBookings } from "../../shop/bookings/bookingList";
import { advanceBooking, createBooking, createQuickDraft } from "../../shop/bookings/bookings";
import { type Bill, setGuestName, withLines } from "../../shop/orders/bill";
import { toNewOrder } from "../../shop/orders/billParams";
import { changeOpenBill, getOpenBill, markBillSaved } from "../../shop/orders/openBill";
import { listSavedBills } from "../../shop/orders/savedBills";
import { storeBill } from "../../shop/orders/storeBill";
import { saveSale } from "../../shop/sales/saleWriter";
import { AppAlertHost } from "../../ui/AppAlertHost";
import { openRoute } from "../navigation";

const pause = (ms = 400) => act(() => new Promise((resolve) => setTimeout(resolve, ms)));
const findButton = (name: string | RegExp) => screen.getByRole("button", { name });
const press = async (name: string | RegExp) => {
  fireEvent.press(findButton(name));
  await pause();
};

beforeEach(async () => {
  // The device and the branch must have the same date.
  setCachedTimezone("UTC");
  setLang("en");
  setDeviceRole("kasir");
  setTerminal({ terminalCode: "T01", branchId: "B001", branchName: "Kemang" });
  await Promise.all([initDb(), whenRestored()]);
  await exec(`
    DELETE FROM tr_shiftlog; DELETE FROM ms_table; DELETE FROM tr_draftorder;
    INSERT INTO tr_shiftlog (id, branchId, status, clockIn) VALUES ('s', 'B001', 'open', '2026');
    INSERT INTO ms_table (id, tableNo, sectionId, capacity, status) VALUES
      ('3', 'A3', 'Dalam', 4, 'occupied'), ('5', 'A-05', 'Teras', 4, 'kosong')`);
  render(
    <DeviceScreen>
      <GuardedStacks loggedIn bound />
      <AppAlertHost />
    </DeviceScreen>,
  );
  await pause();
});

test("a refresh changes a tile, and leaves another table's sheet open", async () => {
  act(() => openRoute("Tables"));
  await pause();
  await press("Terrace");
  expect(screen.queryByRole("button", { name: /^A3,/ })).toBeNull();
  await press("All");
  await press(/^A5, Available/);
  await exec("UPDATE ms_table SET status = 'AVAILABLE' WHERE id = '3'");
  act(() => {
    setAppActive(false);
    setAppActive(true);
  });
  await pause();
  expect(screen.getByRole("header", { name: "Table A5" })).toBeTruthy();
  await press("Close");
  findButton(/^A3, Available/);
});

const setWindowSize = async (width: number, height: number) => {
  const window = { width, height, scale: 1, fontScale: 1 };
  act(() => Dimensions.set({ window, screen: window }));
  await pause();
};

test("a booking that is being typed survives a rotation of the tablet", async () => {
  act(() => openRoute("Tables"));
  await pause();
  await setWindowSize(1024, 600);
  await press(/^A5, Available/);
  await press("Book Table");
  const name = () => screen.getByLabelText("Customer name");
  fireEvent.changeText(name(), "Budi");
  await setWindowSize(600, 1024);
  expect(name().props.value).toBe("Budi");
});

/** Opens an empty form for a booking. Table A3 is booked by other guests. */
async function openBookingForm(route: "Tables" | "Booking", width: number): Promise<void> {
  await setWindowSize(width, 1000);
  const guests = { name: "Sinta", time: "19:00", guests: "2" };
  await createBooking("B001", createQuickDraft({ ...guests, table: "A3" }));
  act(() => openRoute(route));
  await pause();
  if (route === "Booking") return;
  await press(/^A5, Available/);
  await press("Book Table");
}

const isGround = ({ type, props }: ReturnType<typeof findButton>) =>
  typeof type === "string" && props.accessible === false;

test.each([
  ["Tables", 1280, /^A3,/],
  ["Tables", 1280, "the ground"],
  ["Tables", 800, "the ground"],
  ["Booking", 1280, "Edit"],
  ["Booking", 800, "Edit"],
] as const)(
  "on %s at width %d, a tap on %s hides the keyboard, and only the next one discards a typed booking",
  async (route, width, place) => {
    await openBookingForm(route, width);
    fireEvent.changeText(screen.getByLabelText("Customer name"), "Budi");
    const tap = async () => {
      const grounds = screen.root.findAll(isGround);
      const buttons = screen.queryAllByRole("button", { name: place });
      fireEvent.press((buttons[0] ?? grounds.at(-1)) as never);
      await pause();
    };
    showKeyboard();
    await tap();
    screen.getByDisplayValue("Budi");
    await tap();
    expect(screen.queryByDisplayValue("Budi")).toBeNull();
  },
);

test.each([
  ["Tables", /^A3,/, "Table A3"],
  ["Booking", "Edit", "Edit Reservation"],
] as const)(
  "on %s, the first tap on %s counts while the keyboard is open, if nothing was typed",
  async (route, place, title) => {
    await openBookingForm(route, 1280);
    showKeyboard();
    fireEvent.press(screen.getAllByRole("button", { name: place })[0] as never);
    await pause();
    screen.getByRole("header", { name: title });
    jest.restoreAllMocks();
  },
);

test("a rotation of the tablet doesn't put a sheet above an open alert", async () => {
  act(() => openRoute("Tables"));
  await pause();
  await setWindowSize(1280, 800);
  await press(/^A5, Available/);
  act(() => appAlert("Sure?", "", [{ text: "Yes" }]));
  const isBeside = () => screen.getByLabelText("Table A5").props.role === "region";
  await setWindowSize(800, 1280);
  expect(isBeside()).toBe(true);
  await press("Yes");
  await setWindowSize(801, 1280);
  expect(isBeside()).toBe(false);
});

const soto = { id: "m1", name: "Soto", basePrice: 15_000, qty: 2 };
const findRadio = (name: string | RegExp) => screen.getByRole("radio", { name });
const isChosen = (name: string | RegExp) => findRadio(name).props["aria-checked"] === true;

test("guests get the table that the cashier chooses, and an occupied one only after a confirmation", async () => {
  act(() => openRoute("Cashier", { loadItems: [soto] }));
  await pause();
  act(() => openRoute("DineIn", { mode: "DINE IN" }));
  await pause();
  screen.getByText("2x Soto");
  screen.getByText("Guest · 2 pax · 2 item");
  const pick = async (name: string | RegExp) => {
    fireEvent.press(findRadio(name));
    await pause();
  };
  await pick("Dalam");
  screen.getByText("Occupied");
  for (const [answer, table] of [
    ["Cancel", ""],
    ["Use Anyway", "A3"],
  ] as const) {
    await pick(/^A3/);
    await press(answer);
    expect(getOpenBill()?.table).toBe(table);
  }
  await pick("Teras");
  await press("Add Menu");
  expect(getOpenBill()).toMatchObject({ table: "A-05", lines: [{ name: "Soto", qty: 2 }] });
});

test("a booking whose guests have ordered opens their order", async () => {
  const guests = { name: "Budi", time: dbNowInTz().slice(11, 16), guests: "2" };
  await createBooking("B001", createQuickDraft({ ...guests, table: "A3" }));
  const [booking] = await loadBookings("B001");
  if (booking) await advanceBooking("B001", booking);
  await storeBill({ title: "", mode: "DINE IN", table: "A3", salesNum: "N1", items: [soto] });
  act(() => openRoute("Booking"));
  await pause();
  await press(/Budi/);
  expect(getOpenBill()).toMatchObject({ salesNum: "N1", lines: [{ name: "Soto" }] });
});

test("a booking opens its guests' order, even if that has no name or is at another table", async () => {
  const order = { title: "", mode: "DINE IN", items: [soto] };
  const open = async (name: RegExp) => {
    act(() => openRoute("Booking"));
    await pause();
    await press(name);
    return getOpenBill()?.salesNum;
  };
  const now = dbNowInTz().slice(11, 16);
  const guests = { time: now, guests: "2", table: "A-05" };
  await createBooking("B001", createQuickDraft({ ...guests, name: "Rizky" }));
  await storeBill({ ...order, table: "A-05", salesNum: "N1" });
  await storeBill({ ...order, table: "A3", salesNum: "N2", customer: "Citra (2 guests)" });
  act(() => openRoute("Cashier", { loadItems: [] }));
  await pause();
  expect(await open(/Rizky/)).toBe("N1");
  await createBooking("B001", createQuickDraft({ ...guests, name: "Citra" }));
  expect(await open(/Citra/)).toBe("N2");
  // Other guests have the table now. Dewi's guests only count as arrived once they are seated
  // there, too.
  const time = `${(Number(now.slice(0, 2)) + 12) % 24}:00`;
  await createBooking("B001", createQuickDraft({ ...guests, name: "Dewi", time }));
  const statusOfDewi = async () =>
    (await loadBookings("B001")).find(({ name }) => name === "Dewi")?.status;
  await open(/Dewi/);
  await press("Cancel");
  expect(getOpenBill()?.salesNum).toBe("N2");
  expect(await statusOfDewi()).toBe("Terjadwal");
  await open(/Dewi/);
  await press("Use Anyway");
  expect(getOpenBill()).toMatchObject({ salesNum: "", table: "A-05" });
  expect(await statusOfDewi()).toBe("Datang");
  await createBooking("B001", createQuickDraft({ ...guests, name: "Beti" }));
  // Without any tables in the database, all bookings are for one shared table.
  await exec("DELETE FROM ms_table");
  expect(await open(/Beti/)).toBe("");
});

test("a booking for table 1-1 opens no order of table 2-1, although that has the id 11", async () => {
  await exec(`INSERT INTO ms_table (id, tableNo, capacity, status) VALUES
    ('10', '1-1', 4, 'kosong'), ('11', '2-1', 4, 'kosong')`);
  await storeBill({ title: "", mode: "DINE IN", table: "2-1", salesNum: "N1", items: [soto] });
  const time = dbNowInTz().slice(11, 16);
  await createBooking("B001", createQuickDraft({ name: "Wira", time, guests: "2", table: "1-1" }));
  act(() => openRoute("Booking"));
  await pause();
  await press(/Wira/);
  expect(getOpenBill()).toMatchObject({ salesNum: "", table: "1-1", lines: [] });
});

test("a booking keeps its table if that was renamed, and only the note is edited", async () => {
  const time = dbNowInTz().slice(11, 16);
  const guests = { name: "Lestari", time, guests: "2" };
  await changeBookings("B001", () => []);
  await createBooking("B001", createQuickDraft({ ...guests, table: "A5" }));
  await exec("UPDATE ms_table SET tableNo = 'Garden' WHERE tableNo = 'A-05'");
  await setWindowSize(1280, 800);
  act(() => openRoute("Booking"));
  await pause();
  await press("Edit");
  fireEvent.changeText(screen.getByLabelText(/^Note/), "Birthday");
  await press(/^Save Changes/);
  expect(await loadBookings("B001")).toMatchObject([{ note: "Birthday", table: "A5" }]);
});

test("if many bookings share one table, each opens the order of its own guests", async () => {
  // Without any tables in the database, all bookings are for one shared table.
  await exec("DELETE FROM ms_table");
  const clients = { time: "19:00", guests: "1", table: "A5" };
  for (const name of ["Ana", "Ana (Beti)"])
    await createBooking("B001", createQuickDraft({ ...clients, name }));
  const open = async (name: RegExp) => {
    act(() => openRoute("Booking"));
    await pause();
    await press(name);
    return getOpenBill();
  };
  const orderSoto = async (salesNum: string) => {
    act(() => changeOpenBill((bill) => withLines({ ...bill, salesNum }, [soto])));
    const bill = getOpenBill() as Bill;
    await storeBill(toNewOrder(bill));
    markBillSaved(bill.lines, salesNum);
  };
  await open(/Ana ·/);
  await orderSoto("N1");
  // Opens the booking twice. From the second time on, its guests count as arrived.
  for (const _ of ["expected", "there"]) {
    expect(await open(/Beti\) ·/)).toMatchObject({ table: "A5", salesNum: "", lines: [] });
  }
  await orderSoto("N2");
  expect((await open(/Ana ·/))?.salesNum).toBe("N1");
  expect((await open(/Beti\) ·/))?.salesNum).toBe("N2");
});

test("tables that are occupied or reserved aren't preselected as the new table", async () => {
  await exec(`
    INSERT INTO ms_table (id, tableNo, status) VALUES ('1', 'A1', 'OCCUPIED');
    UPDATE ms_table SET status = 'RESERVED' WHERE id = '5'`);
  await storeBill({ title: "", mode: "DINE IN", table: "A3", salesNum: "N1", items: [soto] });
  act(() => openRoute("MoveItems", { from: "A3" }));
  await pause();
  expect([/^A1 \(terisi\)/, /^A-05 \(reserved\)/].map(isChosen)).toEqual([false, false]);
  act(() => openRoute("MoveTable", { from: "A3" }));
  await pause();
  expect(isChosen(/^A-05 \(reserved\)/)).toBe(false);
  await press("Move Table ›");
  screen.getByText("Select a destination table first.");
});

const expectSource = (table: string) =>
  expect(screen.getAllByRole("radio", { checked: true })[0]).toHaveAccessibleName(table);

test.each([
  ["CartDetail", "Move Items"],
  ["CartDetail", "Move Table"],
  ["DineIn", "Move Table"],
] as const)(
  "opening the move screen from %s with %s doesn't save new dishes of a saved order",
  async (from, link) => {
    const saved = { mode: "DINE IN", table: "A3", salesNum: "N1" };
    await storeBill({ ...saved, title: "", items: [soto] });
    act(() => openRoute("Cashier", { ...saved, loadItems: [soto] }));
    await pause();
    act(() => changeOpenBill((bill) => withLines(bill, [{ ...soto, qty: 5 }])));
    act(() => openRoute(from));
    await pause();
    await press(link);
    expectSource("A3");
    expect(await listSavedBills()).toMatchObject([{ items: [{ qty: 2 }] }]);
  },
);

test("an order that was never saved can be moved, too", async () => {
  act(() => openRoute("Cashier", { loadItems: [soto], table: "A3" }));
  await pause();
  act(() => openRoute("CartDetail"));
  await pause();
  await press("Move Table");
  expectSource("A3");
});

test.each(["MoveTable", "MoveItems"] as const)(
  "%s starts with the table for which it was opened, even if the screen is open already",
  async (route) => {
    for (const table of ["A3", "A-05"]) {
      await storeBill({ title: "", mode: "DINE IN", table, salesNum: table, items: [soto] });
    }
    for (const from of ["A3", "A-05"]) {
      act(() => openRoute(route, { from }));
      await pause();
      expectSource(from);
    }
  },
);

test.each([
  ["Load", []],
  ["Save It First, Then Load", [{ table: "A1", customer: "Budi" }]],
])(
  "another table's order replaces an open bill only after a confirmation: %s",
  async (button, saved) => {
    act(() => openRoute("Cashier", { loadItems: [soto], table: "A1" }));
    await pause();
    // This change isn't saved yet.
    act(() => changeOpenBill((bill) => setGuestName(bill, "Budi")));
    for (const [answer, table, lines] of [
      ["Cancel", "A1", 1],
      [button, "A-05", 0],
    ] as const) {
      act(() => openRoute("Tables"));
      await pause();
      await press(/^A5, Available/);
      await press("Create Order ›");
      await press(answer);
      expect(getOpenBill()).toMatchObject({ table });
      expect(getOpenBill()?.lines).toHaveLength(lines);
    }
    expect(await listSavedBills()).toMatchObject(saved);
  },
);

test("a table opens with its own newest order, whichever order is on the cashier screen", async () => {
  await exec("UPDATE ms_table SET status = 'gabung', joined = '3'");
  const save = (salesNum: string, table: string) =>
    storeBill({ title: "", mode: "DINE IN", table, salesNum, items: [soto] });
  const open = async (tile: RegExp, note: RegExp | null) => {
    act(() => openRoute("Tables"));
    await pause();
    await press(tile);
    if (note) screen.getByText(note);
    await press("Open Order ›");
    return getOpenBill()?.salesNum;
  };
  await save("N1", "a-03");
  await save("N2", "A5");
  expect(await open(/^A5, Merged/, /those of Table A5 first/)).toBe("N2");
  expect(await open(/^A3, Merged/, /those of Table A3 first/)).toBe("N1");
  await save("N3", "A3");
  // Saves N1 again, as opening the list of saved orders does.
  await save("N1", "A3");
  expect(await open(/^A3, Merged/, null)).toBe("N3");
  act(() => changeOpenBill((bill) => setGuestName(bill, "Budi")));
  expect(await open(/^A3, Merged/, null)).toBe("N3");
  expect(getOpenBill()?.guests.customer).toBe("Budi");
});

test("merged tables open with this device's order, even if another device has one, too", async () => {
  await exec(`UPDATE ms_table SET status = 'gabung', joined = '3';
    INSERT INTO tr_saleshead (salesNum, tableNo, grandTotal) VALUES ('T2', 'A3', 50000)`);
  await storeBill({ title: "", mode: "DINE IN", table: "A5", salesNum: "N1", items: [soto] });
  act(() => openRoute("Tables"));
  await pause();
  await press(/^A3, Merged/);
  await press("Open Order ›");
  await exec("DELETE FROM tr_saleshead");
  expect(getOpenBill()?.salesNum).toBe("N1");
});

test("an order whose dishes were all removed doesn't come back when its table is opened, if only the till had saved it", async () => {
  const order = { title: "", mode: "DINE IN", table: "A5", salesNum: "N1", items: [soto] };
  await storeBill({ ...order, isKeptByTill: true });
  for (const _ of ["with its dish", "without"]) {
    act(() => openRoute("Tables"));
    await pause();
    await press(/^A5, Occupied/);
    await press("Open Order ›");
    act(() => changeOpenBill((bill) => withLines(bill, [])));
  }
  expect(getOpenBill()).toMatchObject({ table: "A-05", salesNum: "" });
  expect(await listSavedBills()).toEqual([]);
});

test("a table with another device's order is given to new guests only after a confirmation", async () => {
  act(() => openRoute("Tables"));
  await pause();
  await press(/^A3, Occupied/);
  expect(screen.queryByRole("button", { name: "Merge Tables" })).toBeNull();
  // The guests may have paid a part on the other device. This device then knows their sale.
  await exec("INSERT INTO tr_saleshead (salesNum, tableNo, grandTotal) VALUES ('T2', 'A3', 50000)");
  await press("Open Order ›");
  await exec("DELETE FROM tr_saleshead");
  screen.getByText("Table A3 is occupied");
  await press("Cancel");
  expect(getOpenBill()).toBeNull();
});

test("payments are still counted if the bill is split again before they are loaded", async () => {
  const items = ["Teh", "Kopi"].map((id) => ({ id, name: id, basePrice: 30_000, qty: 1 }));
  const payments = [{ method: "cash", amount: 20_000 }];
  const sale = { salesNum: "S1", clientId: "c1", method: "cash", grandTotal: 60_000, payments };
  await saveSale({ ...sale, items });
  const transaction = withTransaction(() => new Promise((resolve) => setTimeout(resolve, 800)));
  act(() => openRoute("SplitBill", { items, salesNum: "S1" }));
  await pause();
  fireEvent.press(screen.getByText("÷3"));
  await act(() => transaction);
  await pause();
  screen.getByText("1/3 paid");
});
