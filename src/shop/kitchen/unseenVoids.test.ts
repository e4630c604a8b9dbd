/*
 * Checks that unconfirmed voids survive a restart and are dropped once they are over eight hours
 * old. Each simulated restart empties the module registry, so that the list can only come back
 * from `keyValue`.
 */
import { keyValue } from "../../platform/keyValue";

/** Loads the modules anew, as after a restart of the app. */
function restartApp() {
  jest.resetModules();
  return {
    ...(require("./unseenVoids") as typeof import("./unseenVoids")),
    ...(require("../../../tests/unit/device") as typeof import("../../../tests/unit/device")),
  };
}

test("a void that no cook has confirmed is kept after a restart, but no longer than eight hours", async () => {
  const voided = { no: "S-1", dishes: [{ name: "Rawon", qty: 1 }], isServed: false };
  const first = restartApp();
  await first.forgetOldVoids();
  first.storeUnseenVoid(voided);
  expect(JSON.parse((await keyValue.getItem("tamboru.kitchen.voids")) ?? "")).toMatchObject([
    voided,
  ]);

  for (const [hours, left] of [
    [7.9, 1],
    [8.1, 0],
  ] as const) {
    const at = new Date(Date.now() - hours * 3_600_000).toISOString();
    // Without `clockLead` the age couldn't be confirmed and the void would stay even after 8.1
    // hours. `branchId` matters too, since `listUnseenVoids` leaves out other branches.
    const stored = [{ ...voided, branchId: "B001", at, clockLead: 0 }];
    await keyValue.setItem("tamboru.kitchen.voids", JSON.stringify(stored));
    const { connectDevice, forgetOldVoids, listUnseenVoids } = restartApp();
    const backend = await connectDevice();
    await forgetOldVoids();
    expect(listUnseenVoids()).toHaveLength(left);
    await backend.close();
  }
});
