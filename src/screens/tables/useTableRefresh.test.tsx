import { act, render, screen, waitFor } from "@testing-library/react-native";
import type { DemoBackend } from "../../../demo/backend";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { connectTill } from "../../../tests/unit/device";
import { waitUntilQuiet } from "../../../tests/unit/waitUntilQuiet";
import { GuardedStacks } from "../../app/navigation/GuardedStacks";
import { exec, initDb } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { setDeviceRole } from "../../session/device/deviceRole";
import { refreshTables } from "../../sync/pull/refreshTables";
import { openRoute } from "../navigation";

let backend: DemoBackend;
afterEach(() => backend.close());

test("a table that another till has occupied is shown as occupied before a slow pull of the sales ends", async () => {
  setLang("en");
  setDeviceRole("kasir");
  backend = await connectTill();
  await initDb();
  await exec(`DELETE FROM ms_table; DELETE FROM tr_saleshead; DELETE FROM tr_shiftlog;
    INSERT INTO tr_shiftlog (id, branchId, status, clockIn) VALUES ('s', 'B001', 'open', '2026')`);
  await refreshTables();
  render(
    <DeviceScreen>
      <GuardedStacks loggedIn bound />
    </DeviceScreen>,
  );
  await act(() => waitUntilQuiet(backend));
  // An order of another till, whose table is free in the backend. So the sales are pulled, too.
  await exec(`INSERT INTO tr_saleshead (salesNum, branchId, tableNo, grandTotal, status) VALUES
    ('N1', 'B001', 'A3', 9, 'open')`);
  for (const table of backend.merchant.floor.tables) {
    if (table.tableNumber === "A1") table.status = "OCCUPIED";
  }
  const tables = backend.holdNext("GET main/get-table");
  act(() => openRoute("DineIn", {}));
  await act(() => tables.arrived);
  const sales = backend.holdNext("GET main/get-sales");
  tables.send();
  await act(() => sales.arrived);
  // A1 and A3.
  await waitFor(() => expect(screen.getAllByText("Occupied")).toHaveLength(2));
  sales.send();
  await act(() => waitUntilQuiet(backend));
});
