import { allowTimeForRequests } from "../../../tests/unit/stoppedTime";
import { unitStore } from "../../platform/keyValue.unit";

const KEY = "tamboru.device.notif";

/** Loads the module again, as a restart of the app does. */
function restart(): typeof import("./preferences") {
  jest.resetModules();
  return require("./preferences");
}

test("a setting that is changed while the stored ones are read keeps its new value", async () => {
  unitStore.values.set(KEY, '{"soundNewOrder":false,"autoPrintKitchen":false,"customerDisplay":1}');
  const { getNotif, setNotif } = restart();
  expect(getNotif()).toEqual({
    soundNewOrder: true,
    autoPrintKitchen: true,
    customerDisplay: false,
  });
  setNotif({ autoPrintKitchen: true });
  await allowTimeForRequests();
  const expected = { soundNewOrder: false, autoPrintKitchen: true, customerDisplay: false };
  expect(getNotif()).toEqual(expected);

  // `loadNotifPrefs` waits until the settings are read. The first kitchen ticket may arrive before
  // any screen has read them.
  expect(await restart().loadNotifPrefs()).toEqual(expected);
});
