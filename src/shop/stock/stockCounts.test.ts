import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import {
  createStockCount,
  fetchStockCountCurrent,
  fetchStockCountItems,
  submitStockCountItem,
} from "./stockCounts";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
});
afterEach(() => backend.close());

test("the answer null means that no count is open, but the login page of a guest network means nothing", async () => {
  const route = "GET api/v1/terminals/{id}/stock-counts/current";
  backend.answerNext(route, { body: "null" });
  expect(await fetchStockCountCurrent("11")).toMatchObject({ ok: true, data: null });
  backend.answerNext(route, { body: "<h1>Guest network</h1>" });
  expect(await fetchStockCountCurrent("11")).toMatchObject({ ok: false, fromDummy: true });
});

test("a count can be opened, and items can be counted", async () => {
  expect(await fetchStockCountCurrent("11")).toMatchObject({ ok: true, data: { id: 0 } });
  expect(await createStockCount("11", "Malam")).toMatchObject({ data: { id: 1, note: "" } });
  expect(await fetchStockCountCurrent("11")).toMatchObject({ data: { id: 1, note: "Malam" } });
  const counted = { itemType: "MENU", itemId: 3, countedQty: 17 };
  expect(await submitStockCountItem("11", 1, counted)).toMatchObject({ data: { countedQty: 17 } });
  const { data } = (await fetchStockCountItems("11", 1)) as { data: unknown[] };
  expect(data.slice(0, 3)).toMatchObject([
    { itemId: 1, name: "Es Kopi Susu", snapshotQty: 60, countedQty: null },
    { itemId: 2 },
    { itemId: 3, countedQty: 17 },
  ]);
});
