import { act, fireEvent, render, screen } from "@testing-library/react-native";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { GuardedStacks } from "../../app/navigation/GuardedStacks";
import { whenRestored } from "../../backend/outbox/outbox";
import { exec, initDb } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { setTerminal } from "../../session/binding";
import { setDeviceRole } from "../../session/device/deviceRole";
import { pullMaster } from "../../sync/pull/pullMaster";
import { navigationRef, openRoute } from "../navigation";

const pause = (ms = 300) => act(() => new Promise((resolve) => setTimeout(resolve, ms)));
const applyPromotion = async (code: string) => {
  fireEvent.press(screen.getByRole("button", { name: `Use › ${code}` }));
  await pause();
};

test("a promotion is refused for a bill below its minimum, and applied to a larger one", async () => {
  setLang("en");
  setDeviceRole("kasir");
  setTerminal({ terminalCode: "T01", branchId: "B001", branchName: "Kemang" });
  await Promise.all([initDb(), whenRestored()]);
  await exec(`
    DELETE FROM tr_shiftlog; DELETE FROM ms_voucher; DELETE FROM ms_promotion;
    INSERT INTO tr_shiftlog (id, branchId, status, clockIn) VALUES ('s', 'B001', 'open', '2026');
    INSERT INTO ms_promotion
      (id, promoCode, promoName, promoType, value, maxAmount, minSpend, flagActive) VALUES
      ('1', 'NGOPI25', 'Coffee', 'percent', 25, 20000, 50000, 1),
      ('2', 'TEN', 'Ten', 'nominal', 10000, 0, 0, 1)`);
  render(
    <DeviceScreen>
      <GuardedStacks loggedIn bound />
    </DeviceScreen>,
  );
  await pause();

  act(() => openRoute("PromotionList", { returnTo: "Cashier", subtotal: 40_000 }));
  await pause();
  await applyPromotion("NGOPI25");
  screen.getByText("Spending Rp 40.000 has not reached Rp 50.000 for NGOPI25.");
  // A voucher that is pulled while the list is open is added at its end. Otherwise, vouchers are
  // listed first.
  await exec(`INSERT INTO ms_voucher (id, voucherCode, amount, quota, status) VALUES
    ('1', 'LATE', 5000, 1, 'available')`);
  await act(async () => void (await pullMaster()));
  await pause();
  const buttons = screen.getAllByRole("button", { name: /^Use › / });
  expect(buttons.map(({ props }) => props.accessibilityLabel)).toEqual([
    "Use › NGOPI25",
    "Use › TEN",
    "Use › LATE",
  ]);
  await applyPromotion("TEN");
  const ten = { code: "TEN", amount: 10_000, kind: "Voucher" };
  expect(navigationRef.getCurrentRoute()).toMatchObject({
    name: "Cashier",
    params: { voucher: ten },
  });

  const items = [{ id: "m1", name: "Soto", basePrice: 60_000, qty: 1 }];
  const bill = { items, mode: "DELIVERY", ongkir: 0, memberId: "MC7", customerId: 7 };
  act(() => openRoute("PromotionList", { returnTo: "CartDetail", subtotal: 60_000, ...bill }));
  await pause();
  await applyPromotion("NGOPI25");
  const extras = { kind: "Member", rate: 25, maxAmount: 20_000, minSpend: 50_000 };
  const { name, params } = navigationRef.getCurrentRoute() ?? {};
  expect(name).toBe("CartDetail");
  expect(params).toEqual({ ...bill, voucher: { code: "NGOPI25", amount: 15_000, ...extras } });
});
