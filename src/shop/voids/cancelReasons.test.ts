import { connectDevice, signIn } from "../../../tests/unit/device";
import { initDb, run } from "../../base/db/database";
import { setServerEnv } from "../../session/server";
import { parseServerCancelReasonNames, resolveCancelReasonPresets } from "./cancelReasons";

test("inactive, repeated and too long reasons are left out, and only 50 are kept", () => {
  const many = Array.from({ length: 60 }, (_, index) => ({ name: `Reason ${index}` }));
  const entries = [
    { name: "Void" },
    { name: " void " },
    { name: "VOID" },
    null,
    { name: " " },
    { name: "Off", isActive: false },
    { name: "x".repeat(101) },
    ...many,
  ];
  const names = parseServerCancelReasonNames({ data: entries });
  expect(names).toEqual(["Void", ...many.slice(0, 49).map(({ name }) => name)]);
  expect(parseServerCancelReasonNames("nonsense")).toEqual([]);
});

test("without an answer from the backend, its last reasons are used, even if there were none", async () => {
  await initDb();
  await run("DELETE FROM ms_setting");
  const backend = await connectDevice();
  signIn(backend);
  const [branch] = backend.merchant.branches;
  if (!branch) throw new Error("no branch");
  try {
    const inUse = branch.cancelReasons.filter(({ isActive }) => isActive);
    const expected = { names: inUse.map(({ name }) => name), fromServer: true };
    expect(expected.names).toHaveLength(4);
    expect(await resolveCancelReasonPresets()).toEqual(expected);
    branch.cancelReasons = [];
    setServerEnv("prod");
    expect(await resolveCancelReasonPresets()).toEqual(expected);
    setServerEnv("custom");
    expect(await resolveCancelReasonPresets()).toEqual({ names: [], fromServer: true });
  } finally {
    await backend.close();
  }
  expect(await resolveCancelReasonPresets()).toEqual({ names: [], fromServer: true });
  await run("UPDATE ms_setting SET value1 = '{}'");
  expect(await resolveCancelReasonPresets()).toEqual({ names: [], fromServer: false });
});
