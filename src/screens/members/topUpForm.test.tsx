import { act, fireEvent, render, screen } from "@testing-library/react-native";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { GuardedStacks } from "../../app/navigation/GuardedStacks";
import { keepOnlyItems, listOutbox, whenRestored } from "../../backend/outbox/outbox";
import { exec, initDb, queryFirst } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { setCachedCurrency } from "../../base/money/currency";
import { pressSystemBack } from "../../platform/systemBack.unit";
import { setTerminal } from "../../session/binding";
import { setDeviceRole } from "../../session/device/deviceRole";
import { persistTopup } from "../../shop/members/topUp";
import type { TopupDepositParams } from "../../shop/orders/params";
import { AppAlertHost } from "../../ui/AppAlertHost";
import { navigationRef, openRoute } from "../navigation";

const pause = (ms = 200) => act(() => new Promise((resolve) => setTimeout(resolve, ms)));
const press = async (name: string | RegExp) => {
  fireEvent.press(screen.getByRole("button", { name }));
  await pause();
};
const openForm = async (params?: TopupDepositParams) => {
  act(() => openRoute("TopupDeposit", params));
  await pause(300);
};
const type = (text: string) => fireEvent.changeText(screen.getByLabelText(/^Top up amount/), text);
const findPayButton = () => screen.getByRole("button", { name: /^Pay and Top Up/ });
const readBalances = () =>
  queryFirst(`SELECT depositBalance, balanceAfter, amount FROM ms_member
    LEFT JOIN tr_memberdeposit ON memberId = ms_member.id WHERE ms_member.id = 'MC101'`);

beforeEach(async () => {
  setLang("en");
  setDeviceRole("kasir");
  setCachedCurrency("IDR");
  setTerminal({ terminalCode: "T01", branchId: "B001", branchName: "Kemang" });
  await Promise.all([initDb(), whenRestored()]);
  keepOnlyItems([]);
  await exec(`
    DELETE FROM tr_shiftlog; DELETE FROM ms_member; DELETE FROM tr_memberdeposit;
    INSERT INTO tr_shiftlog (id, branchId, status, clockIn) VALUES ('s', 'B001', 'open', '2026');
    INSERT INTO ms_member (id, memberName, depositBalance) VALUES ('MC101', 'Dewi', 150000)`);
  render(
    <DeviceScreen>
      <GuardedStacks loggedIn bound />
      <AppAlertHost />
    </DeviceScreen>,
  );
  await pause();
});
afterEach(() => setCachedCurrency("IDR"));

test("a top-up is added to the latest stored deposit, and the bill is passed back", async () => {
  const bill = { total: 29_734, orderTotal: 89_200, splitGroup: true, from: "Pay" } as const;
  await openForm({ ...bill, memberId: "MC101", nama: "Dewi", saldo: 1 });
  await exec("UPDATE ms_member SET depositBalance = 250000");
  type("75000");
  fireEvent.press(screen.getByRole("radio", { name: "50.000" }));
  fireEvent.press(screen.getByRole("radio", { name: "QRIS" }));
  await press(/^Pay and Top Up/);
  screen.getByText("Top up Rp 50.000 (QRIS) for Dewi? Balance becomes Rp 200.000.");
  await press("Cancel");
  expect(await readBalances()).toMatchObject({ depositBalance: 250_000, amount: null });

  await press(/^Pay and Top Up/);
  await press("Yes, Top Up");
  screen.getByText("Top Up Successful");
  const stored = { depositBalance: 300_000, balanceAfter: 300_000, amount: 50_000 };
  expect(await readBalances()).toEqual(stored);
  expect(listOutbox()).toMatchObject([{ payload: { kind: "deposit-topup", method: "QRIS" } }]);

  act(() => void pressSystemBack());
  await pause();
  const paidIn = { memberId: "MC101", saldoBaru: 200_000, topupNominal: 50_000 };
  expect(navigationRef.getCurrentRoute()).toMatchObject({ name: "Member" });
  expect(navigationRef.getCurrentRoute()?.params).toEqual({ ...bill, ...paidIn });
});

test("a queued top-up is shown when the form is opened again", async () => {
  await persistTopup({ memberId: "MC101", amount: 50_000, method: "Tunai" });
  await persistTopup({ memberId: "MC102", amount: 10_000, method: "Tunai" });
  await openForm({ memberId: "MC101", nama: "Dewi" });
  screen.getByText(/already paid in Rp 50.000, which waits/);
});

test.each([
  ["IDR", "9.999", "Pay and Top Up - Rp 9.999", true],
  ["IDR", "10000", "Pay and Top Up - Rp 10.000", false],
  ["IDR", "123456789012345", "Pay and Top Up - Rp 123.456.789.012", false],
  ["AUD", "9", "Pay and Top Up - A$9.00", true],
  ["AUD", "50.00", "Pay and Top Up - A$50.00", false],
] as const)(
  "in %s, %s can be paid in if it isn't below the smallest amount",
  async (currency, typed, title, isDisabled) => {
    setCachedCurrency(currency);
    await openForm({ memberId: "MC101" });
    type(typed);
    expect(findPayButton()).toHaveTextContent(title.replace("Rp ", "Rp\u00a0"));
    if (isDisabled) expect(findPayButton()).toBeDisabled();
    else expect(findPayButton()).toBeEnabled();
  },
);

test("a top-up needs a member and an open shift", async () => {
  await openForm();
  screen.getByText(/^Open this screen from the member list/);
  type("50000");
  expect(findPayButton()).toBeDisabled();

  await exec("DELETE FROM tr_shiftlog");
  await openForm({ memberId: "MC101" });
  type("50000");
  await press(/^Pay and Top Up/);
  screen.getByText(/^Shift .* - Open/);
  expect(screen.queryByText("Confirm Top Up")).toBeNull();
});
