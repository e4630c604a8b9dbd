import { connectDevice, signIn } from "../../../tests/unit/device";
import { resolvePairedKasirCode } from "./displaySource";

test("a display calls its cashier by the terminal's code, and asks for it once", async () => {
  const backend = await connectDevice();
  signIn(backend);
  backend.answerNext("GET api/v1/branches/{id}/terminals", { status: 500 });
  expect(await resolvePairedKasirCode("B001", "11")).toBe("11");
  expect(await resolvePairedKasirCode("B001", " 11 ")).toBe("KMGKSR1");
  expect(await resolvePairedKasirCode(" B001", "11")).toBe("KMGKSR1");
  expect(backend.requests).toHaveLength(2);
  expect(await resolvePairedKasirCode("B001", "99")).toBe("99");
  expect(await resolvePairedKasirCode("B001", " ")).toBe("");
  await backend.close();
});
