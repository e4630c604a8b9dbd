import type { DemoBackend } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import {
  createTerminal,
  deleteTerminal,
  fetchTerminalPosConfig,
  pairTerminalView,
  patchTerminal,
  setTerminalPin,
  unpairTerminalView,
} from "./terminalSetup";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend, "ratna");
});
afterEach(() => backend.close());

test("an owner sets up a branch's terminals", async () => {
  const created = await createTerminal("B001", { name: "Layar Bar", tag: "view_pelanggan" });
  expect(created).toMatchObject({ data: { name: "Layar Bar", tag: "view_pelanggan" } });
  const id = created.ok ? created.data.terminalId : "";
  expect(await patchTerminal(id, { name: "Layar Teras" })).toMatchObject({
    data: { terminalId: id, name: "Layar Teras" },
  });
  expect(await setTerminalPin(id, "9876")).toMatchObject({ data: { updated: true } });
  expect(await pairTerminalView(id, "15")).toMatchObject({
    data: { paired: true, pairedKasirId: "15" },
  });
  expect(await unpairTerminalView(id)).toMatchObject({ data: { paired: false } });
  expect(await deleteTerminal(id)).toMatchObject({ data: { terminalId: id } });
  expect(await fetchTerminalPosConfig("11")).toMatchObject({
    data: { roundingStep: 100, printDestinations: [{ id: 1 }, { id: 2 }] },
  });
});
