import { act, fireEvent, render, screen } from "@testing-library/react-native";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { openShop } from "../../../tests/unit/shop";
import { GuardedStacks } from "../../app/navigation/GuardedStacks";
import { query } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import type { CallPaymentApp } from "../../platform/edcPayment.types";
import { setPaymentAppAnswer, unitPaymentAppCalls } from "../../platform/edcPayment.unit";
import { setDeviceRole } from "../../session/device/deviceRole";
import { navigationRef, openRoute } from "../navigation";

const press = (name: string) => fireEvent.press(screen.getByRole("button", { name }));
const findApprovalField = () => screen.getByLabelText(/^Approval Code/);
const wait = (seconds: number) => act(() => jest.advanceTimersByTimeAsync(seconds * 1000));

async function openEdc(answer: CallPaymentApp) {
  setPaymentAppAnswer(answer);
  const items = [{ id: "m1", name: "Kopi", basePrice: 100_000, qty: 1 }];
  const splits = [{ method: "cash", amount: 20_000 }];
  act(() => openRoute("Edc", { total: 80_000, items, splits, clientId: "c-1" }));
  await wait(1);
}

beforeEach(async () => {
  await openShop();
  setLang("en");
  setDeviceRole("kasir");
  unitPaymentAppCalls.length = 0;
  render(
    <DeviceScreen>
      <GuardedStacks loggedIn bound />
    </DeviceScreen>,
  );
  await wait(1);
});

test("a card payment that the bank's app approves is saved with the cash that was taken before", async () => {
  await openEdc(async () => ({ approvalCode: "90-73-158-2", cardNo: "4111 1111 1111 4821" }));
  expect(unitPaymentAppCalls).toEqual([
    [
      "com.bca.apos",
      { amount: "80000", refNo: expect.stringMatching(/^EDC-\d+$/), transType: "SALE" },
    ],
  ]);
  fireEvent.press(screen.getByRole("radio", { name: "Mandiri" }));
  screen.getByText("Card number **** **** **** 4821 - Mandiri");
  press("Save Payment");
  await wait(1);
  await wait(1);
  expect(await query("SELECT grandTotal, status FROM tr_saleshead")).toEqual([
    { grandTotal: 100_000, status: "paid" },
  ]);
  expect(
    await query(
      "SELECT paymentMethod, amount, tendered, refNo FROM tr_salespayment ORDER BY rowid",
    ),
  ).toEqual([
    { paymentMethod: "cash", amount: 20_000, tendered: 20_000, refNo: null },
    { paymentMethod: "EDC Mandiri", amount: 80_000, tendered: 80_000, refNo: "907315" },
  ]);
  expect(navigationRef.getCurrentRoute()).toMatchObject({
    name: "Success",
    params: { cardLast4: "4821", bank: "Mandiri", terminal: "EDC-01", approvalCode: "907315" },
  });
});

test("without the bank's app the cashier types the approval code, even after the timeout", async () => {
  await openEdc(async () => {
    throw new Error("failed");
  });
  await wait(58);
  screen.getByText("Waiting for card... Timeout in 1 seconds.");
  await wait(1);
  press("Retry");
  screen.getByText("Waiting for card... Timeout in 60 seconds.");
  expect(unitPaymentAppCalls).toHaveLength(1);
  fireEvent.changeText(findApprovalField(), "48a291");
  const save = screen.getByRole("button", { name: "Save Payment" });
  expect(save).toBeDisabled();
  fireEvent.changeText(findApprovalField(), "48 2913 7");
  expect(findApprovalField().props.value).toBe("482913");
  expect(save).toBeEnabled();
});
