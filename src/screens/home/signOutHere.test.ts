/*
 * Checks that signing out doesn't overtake the report of a drawer's closing count. The test opens
 * a shift, starts its closing and signs out, then looks at what the backend has stored.
 */
import { connectDevice, signIn } from "../../../tests/unit/device";
import { exec, initDb } from "../../base/db/database";
import { isLoggedIn } from "../../session/session";
import { closingOf, openingOf, tellOfClosing, tellOfOpening } from "../../shop/shifts/tellBackend";
import { signOutHere } from "./signOutHere";

test("the merchant has the count of a drawer whose cashier signs out at once", async () => {
  const backend = await connectDevice();
  signIn(backend);
  await initDb();
  await exec(`INSERT INTO tr_shiftlog (id, branchId, terminalId, status)
    VALUES ('s1', 'B001', 'KMGKSR1', 'open')`);
  const counted = { shiftId: "s1", cash: 300_000, note: "" };
  await tellOfOpening(openingOf(counted));

  // Not awaited, so that the closing can still be under way when the sign-out starts.
  void tellOfClosing(closingOf(counted));
  await signOutHere();
  expect(isLoggedIn()).toBe(false);
  const drawer = { status: "CLOSED", actualCash: 300_000 };
  expect(backend.merchant.cashRegister.sessions).toMatchObject([drawer]);
  await backend.close();
});
