import type { DemoBackend, ScriptedAnswer } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { removeItem } from "../../base/store";
import { keyValue } from "../../platform/keyValue";
import { unitStore } from "../../platform/keyValue.unit";
import * as keys from "./keys";
import { PAYMENT_METHODS_DEFAULT } from "./paymentMethods";
import * as settings from "./posSettings";
import { syncPosConfigFromServer } from "./syncPosConfig";

let backend: DemoBackend;
beforeAll(async () => {
  backend = await connectDevice();
  signIn(backend);
});
afterAll(() => backend.close());
beforeEach(async () => {
  for (const key of Object.values(keys)) await removeItem(key);
});

const store = (key: string, value: unknown) =>
  unitStore.values.set(`tamboru.${key}`, JSON.stringify(value));
const stored = (key: string) => JSON.parse(unitStore.values.get(`tamboru.${key}`) ?? "null");
const sync = (answer: ScriptedAnswer) => {
  backend.answerNext("GET api/v1/terminals/{id}/pos-config", answer);
  return syncPosConfigFromServer(" 11 ");
};
const syncData = (data: unknown) => sync({ body: { success: true, data } });

async function readAll() {
  return {
    flags: await settings.getPosFlags(),
    lookup: await settings.getMemberLookupEnabled(),
    fee: await settings.getDeliveryFeeSchedule(),
    step: await settings.getServerRoundStep(),
    gates: await settings.getWorkforceGates(),
    printers: await settings.getPrintDestinations(),
    cash: await settings.isPayTabEnabled("tunai"),
    wallets: await settings.isPayTabEnabled("online"),
    promo: await settings.getPosPromoGate(),
    autoPrint: await settings.getAutoPrintEnabled(),
    proof: await settings.getRequirePaymentProof(),
    methods: await settings.getPaymentMethods(),
  };
}

const defaults = {
  flags: { payImmediately: false, requireTable: false, customItems: true, editOrder: true },
  lookup: true,
  fee: { base: null, perKm: null, min: null, max: null },
  step: null,
  gates: { requirePinForPos: false, requireCashRegisterForPos: false },
  printers: [],
  cash: true,
  wallets: true,
  promo: { posDiscountsEnabled: true, customerVouchersEnabled: false },
  autoPrint: false,
  proof: false,
  methods: PAYMENT_METHODS_DEFAULT,
};

test("the terminal's settings take effect as soon as they are pulled", async () => {
  expect(await readAll()).toEqual(defaults);
  const printer = { id: 3, name: "Bar", role: "kitchen", copies: 2, selected: true };
  const isStored = await syncData({
    posBehaviorSettings: {
      pos_pay_immediately: "ya",
      requireTable: 1,
      editOrder: "no",
      payTabs: { online: "tidak" },
      vouchers: { posEnabled: false, customerEnabled: true },
      autoPrintOnPaymentConfirm: true,
    },
    memberLookupEnabled: false,
    deliveryFee: { base: 10_000, perKm: 2500.5 },
    roundingStep: "500",
    workforce: { requirePinForPos: true },
    printDestinations: [printer],
    requirePaymentProof: true,
    paymentSettings: { qris: false },
  });
  expect(isStored).toBe(true);
  expect(await readAll()).toEqual({
    flags: { payImmediately: true, requireTable: true, customItems: true, editOrder: false },
    lookup: false,
    fee: { base: 10_000, perKm: 2500.5, min: null, max: null },
    step: 500,
    gates: { requirePinForPos: true, requireCashRegisterForPos: false },
    printers: [{ ...printer, templateType: "", receiptTemplateId: null }],
    cash: true,
    wallets: false,
    promo: { posDiscountsEnabled: false, customerVouchersEnabled: true },
    autoPrint: true,
    proof: true,
    methods: { ...PAYMENT_METHODS_DEFAULT, qrisEnabled: false },
  });
});

test("the first name that has a value decides, and the device keeps its own stock options", async () => {
  store("stock.opts", { onlineSync: false, lowLimit: "9" });
  await syncData({
    stock: { defaultLowStockThreshold: 12 },
    posBehaviorSettings: {
      posCustomItems: "maybe",
      customItems: false,
      paymentTabs: { tunai: 0 },
      showOnlineTab: "tidak",
      orderVouchers: {},
      customerVouchersEnabled: true,
      allowSellEmpty: null,
    },
  });
  expect(stored("pos.flags").customItems).toBe(true);
  expect(stored("pos.paymentTabs")).toEqual({ tunai: false, online: false });
  expect(stored("pos.promo")).toEqual(defaults.promo);
  const { thresholdSyncedAt, ...options } = stored("stock.opts");
  expect(options).toEqual({
    onlineSync: false,
    lowLimit: "12",
    allowSellEmpty: false,
    stockFlagsSyncedAt: thresholdSyncedAt,
  });
  expect(new Date(thresholdSyncedAt).toISOString()).toBe(thresholdSyncedAt);

  await syncData({});
  expect(stored("stock.opts")).toEqual({
    ...options,
    lowLimit: "5",
    thresholdSyncedAt: expect.any(String),
  });
});

test("the table timer gets only its first values from the backend", async () => {
  await syncData({ timer: { defaultLimitMin: 60 } });
  const first = { enabled: true, limit: "60", warnBefore: "10", startMode: "duduk" };
  expect(stored("tabletimer.config")).toEqual({ ...first, autoExtend: false });
  store("tabletimer.config", { enabled: false });
  const read = keyValue.getItem;
  let failures = 1;
  const reading = jest.spyOn(keyValue, "getItem").mockImplementation(async (key) => {
    if (key === keys.TABLE_TIMER_CFG_KEY && failures-- > 0) throw new Error("busy");
    return read(key);
  });
  await syncData({ timer: { defaultLimitMin: 45 } });
  reading.mockRestore();
  expect(stored("tabletimer.config")).toEqual({ enabled: false });
});

test.each<[string, ScriptedAnswer]>([
  ["a lost network", { drop: "before" }],
  ["a refusal", { status: 403 }],
  ["a refusal in an accepted answer", { body: { success: false, error: "TERMINAL_UNKNOWN" } }],
  ["an answer without a configuration", { body: null }],
])("%s changes nothing", async (_name, answer) => {
  store("pos.workforce", { requirePinForPos: true });
  const before = [...unitStore.values];
  expect(await sync(answer)).toBe(false);
  expect([...unitStore.values]).toEqual(before);
});

test("without a terminal no request is sent", async () => {
  const requestCount = backend.requests.length;
  expect(await syncPosConfigFromServer("  ")).toBe(false);
  expect(backend.requests).toHaveLength(requestCount);
});

test.each([
  [{ enabled: "no" }, true],
  [{ enabled: 0 }, true],
  [{ enabled: " False " }, false],
  ["false", true],
])("a stored member lookup of %j is %p", async (value, expected) => {
  store("member.lookup", value);
  expect(await settings.getMemberLookupEnabled()).toBe(expected);
});

test.each([
  [{ required: "yes" }, false],
  [{ required: 1 }, false],
  [{ required: " TRUE" }, true],
])("a stored payment proof of %j is %p", async (value, expected) => {
  store("pos.requireProof", value);
  expect(await settings.getRequirePaymentProof()).toBe(expected);
});
