import { act, fireEvent, render, screen } from "@testing-library/react-native";
import { Dimensions } from "react-native";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { showKeyboard } from "../../../tests/unit/showKeyboard";
import { GuardedStacks } from "../../app/navigation/GuardedStacks";
import { whenRestored } from "../../backend/outbox/outbox";
import { exec, initDb } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { setCachedCurrency } from "../../base/money/currency";
import { setTerminal } from "../../session/binding";
import { setDeviceRole } from "../../session/device/deviceRole";
import type { MemberParams } from "../../shop/orders/params";
import { navigationRef, openRoute } from "../navigation";

const pause = (ms = 200) => act(() => new Promise((resolve) => setTimeout(resolve, ms)));
const press = async (name: string | RegExp) => {
  fireEvent.press(screen.getByRole("button", { name }));
  await pause();
};
const choose = async (name: RegExp) => {
  fireEvent.press(screen.getByRole("radio", { name }));
  await pause();
};
const openMember = async (params?: MemberParams) => {
  act(() => openRoute("Member", params));
  await pause(300);
};
const readCurrentRoute = () => {
  const { name, params } = navigationRef.getCurrentRoute() ?? {};
  return [name, params];
};

afterEach(() => setCachedCurrency("IDR"));
beforeEach(async () => {
  setLang("en");
  setDeviceRole("kasir");
  setTerminal({ terminalCode: "T01", branchId: "B001", branchName: "Kemang" });
  await Promise.all([initDb(), whenRestored()]);
  await exec(`
    DELETE FROM tr_shiftlog; DELETE FROM ms_member;
    INSERT INTO tr_shiftlog (id, branchId, status, clockIn) VALUES ('s', 'B001', 'open', '2026');
    INSERT INTO ms_member (id, memberName, phone, depositBalance) VALUES
      ('MC101', 'Dewi', '081200000101', 150000), ('M104233', 'Ani', '0811', 0)`);
  render(
    <DeviceScreen>
      <GuardedStacks loggedIn bound />
    </DeviceScreen>,
  );
  await pause();
});

const dewi = { memberId: "MC101", nama: "Dewi", saldo: 150_000, customerId: 101, memberPoin: 0 };
const share = {
  total: 29_734,
  orderTotal: 89_200,
  splitGroup: true,
  salesNum: "N1",
  clientId: "c",
  items: [{ id: "m1", name: "Soto", basePrice: 29_734, qty: 1 }],
  orderCharges: { tax: 9 },
};

test.each<[string, MemberParams | undefined, string, object]>([
  ["a payment", { ...share, from: "Pay", memberId: "MC7" }, "Pay", { ...share, ...dewi }],
  ["a preview", share, "BillPreview", { ...share, ...dewi }],
  ["the menu", undefined, "Cashier", dewi],
])(
  "a member chosen from %s is put on its bill, and the bill stays as it was",
  async (_, params, route, expected) => {
    await openMember(params);
    await choose(/Dewi/);
    await press("Apply Member");
    expect(readCurrentRoute()).toEqual([route, expected]);
  },
);

test("the full top-up form gets the bill, and the paid-in amount isn't added to that bill", async () => {
  await openMember({ ...share, from: "Pay" });
  await choose(/Dewi/);
  await press("Deposit / Top Up");
  await pause(300);
  await press(/^Full Top Up Form/);
  const { memberId, nama, saldo } = dewi;
  const expectedParams = { ...share, from: "Pay", memberId, nama, saldo } as const;
  expect(readCurrentRoute()).toEqual(["TopupDeposit", expectedParams]);

  await exec("UPDATE ms_member SET depositBalance = 200000 WHERE id = 'MC101'");
  await openMember({ ...share, from: "Pay", memberId, saldoBaru: 200_000, topupNominal: 50_000 });
  await press("Apply Member");
  expect(readCurrentRoute()).toEqual(["Pay", { ...share, ...dewi, saldo: 200_000 }]);
});

test("a member whom the backend doesn't have yet can't be put on a bill", async () => {
  await openMember();
  await choose(/Ani/);
  await press("Apply Member");
  screen.getByText(/^Member is not registered on the server/);
  expect(readCurrentRoute()[0]).toBe("Member");
});

test.each([
  { currency: "IDR", typed: "9.999", least: "Rp 10.000", chip: "+50.000", sum: "109.999" },
  { currency: "AUD", typed: "9.50", least: "A$10.00", chip: "+50", sum: "109" },
])("$least is the smallest top-up, and the suggested amounts add up", async (row) => {
  setCachedCurrency(row.currency);
  await openMember();
  await choose(/Dewi/);
  await press("Deposit / Top Up");
  await pause(300);
  const field = screen.getByLabelText(/^Deposit amount/);
  fireEvent.changeText(field, row.typed);
  await press("Quick Deposit");
  screen.getByText(`Minimum ${row.least}`, { exact: false });
  await press(row.chip);
  await press(row.chip);
  expect(field.props.value).toBe(row.sum);
});

test("the amount typed for one member's top-up isn't shown for the next member", async () => {
  await openMember();
  const openTopUp = async (name: RegExp) => {
    await choose(name);
    await press("Deposit / Top Up");
    await pause(300);
    return screen.getByLabelText(/^Deposit amount/);
  };
  fireEvent.changeText(await openTopUp(/Dewi/), "750000");
  await press("Cancel");
  expect((await openTopUp(/Ani/)).props.value).toBe("");
});

test("beside a typed top-up, the first tap on another member only hides the keyboard", async () => {
  const window = { width: 1280, height: 800, scale: 1, fontScale: 1 };
  act(() => Dimensions.set({ window, screen: window }));
  await openMember();
  showKeyboard();
  await choose(/Dewi/);
  await press("Deposit / Top Up");
  fireEvent.changeText(screen.getByLabelText(/^Deposit amount/), "750000");
  showKeyboard();
  await choose(/Ani/);
  screen.getByDisplayValue("750.000");
  await choose(/Ani/);
  expect(screen.queryByDisplayValue("750.000")).toBeNull();
});

test("cancelling a new member empties the form", async () => {
  await openMember();
  const openForm = async () => {
    await press("Add New Member");
    return screen.getByLabelText(/^Member name/);
  };
  fireEvent.changeText(await openForm(), "Sari");
  await press("Cancel Adding Member");
  expect((await openForm()).props.value).toBe("");
});
