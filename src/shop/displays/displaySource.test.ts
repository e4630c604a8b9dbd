/*
 * Checks which server a display may stream from and how it finds its cashier's code. Found codes
 * stay in a module-level cache for later calls.
 */
import { connectDevice, signIn } from "../../../tests/unit/device";
import { setServerEnv } from "../../session/server";
import { isBackendConfigured, resolvePairedKasirCode } from "./displaySource";

test("a display uses the server that was chosen on the device", async () => {
  const backend = await connectDevice();
  expect(isBackendConfigured("11")).toBe(true);
  setServerEnv("prod");
  expect(isBackendConfigured("11")).toBe(false);
  await backend.close();
});

test("a display shows the code of its cashier terminal, and requests it only once", async () => {
  const backend = await connectDevice();
  signIn(backend);
  // The failed request yields the plain id, which isn't cached, so the next call asks again. The
  // third is answered from the cache, as its key is trimmed: two requests in all.
  backend.answerNext("GET api/v1/branches/{id}/terminals", { status: 500 });
  expect(await resolvePairedKasirCode("B001", "11")).toBe("11");
  expect(await resolvePairedKasirCode("B001", " 11 ")).toBe("KMGKSR1");
  expect(await resolvePairedKasirCode(" B001", "11")).toBe("KMGKSR1");
  expect(backend.requests).toHaveLength(2);
  expect(await resolvePairedKasirCode("B001", "99")).toBe("99");
  expect(await resolvePairedKasirCode("B001", " ")).toBe("");
  await backend.close();
});
