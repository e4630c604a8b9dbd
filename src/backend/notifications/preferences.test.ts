import { settle } from "../../../tests/unit/standingTime";
import { unitStore } from "../../platform/keyValue.unit";

const KEY = "tamboru.device.notif";

/** The module as a new run of the app loads it. */
function restart(): typeof import("./preferences") {
  jest.resetModules();
  return require("./preferences");
}

test("what is set while the stored record is read wins, field by field", async () => {
  unitStore.values.set(KEY, '{"soundNewOrder":false,"autoPrintKitchen":false,"customerDisplay":1}');
  const { getNotif, setNotif } = restart();
  expect(getNotif()).toEqual({
    soundNewOrder: true,
    autoPrintKitchen: true,
    customerDisplay: false,
  });
  setNotif({ autoPrintKitchen: true });
  await settle();
  const expected = { soundNewOrder: false, autoPrintKitchen: true, customerDisplay: false };
  expect(getNotif()).toEqual(expected);

  // The first ticket of a run may come before anybody has looked at them.
  expect(await restart().loadNotif()).toEqual(expected);
});
