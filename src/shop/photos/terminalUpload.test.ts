import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import type { DemoBackend, ScriptedAnswer } from "../../../demo/backend";
import { connectDevice, signIn } from "../../../tests/unit/device";
import { stopTime, waitUntil } from "../../../tests/unit/stoppedTime";
import { setServerEnv } from "../../session/server";
import { getSession } from "../../session/session";
import { uploadTerminalFile } from "./terminalUpload";

const UPLOADS = "POST api/v1/terminals/{id}/uploads";

let backend: DemoBackend;
let folder: string;
beforeEach(async () => {
  backend = await connectDevice();
  signIn(backend);
  folder = await mkdtemp(join(tmpdir(), "upload-"));
});
afterEach(async () => {
  await backend.close();
  await rm(folder, { recursive: true });
});

async function createPhoto(name = "nota.jpg"): Promise<string> {
  const path = join(folder, name);
  await writeFile(path, "picture");
  return pathToFileURL(path).href;
}

test("uploads a file and returns its web address", async () => {
  const answer = await uploadTerminalFile(" 11 ", await createPhoto());
  expect(answer).toMatchObject({ ok: true, data: { url: expect.stringMatching(/\/nota\.jpg$/) } });
  const [file] = backend.merchant.floor.uploads.values();
  expect(await file?.text()).toBe("picture");
  expect(backend.requests[0]?.headers).toMatchObject({
    "x-terminal-code": "KMGKSR1",
    "x-branch-id": "B001",
  });
});

test.each([
  ["IMG_1.JPG", "?v=2", "IMG_1.JPG", "image/jpeg"],
  ["photo.heif", "", "photo.heif", "image/heic"],
  ["nota 7.png", "", /^proof-\d+\.jpg$/, "image/png"],
  ["nota", "", /^proof-\d+\.jpg$/, "image/jpeg"],
])("the file %s%s is uploaded as %s", async (name, suffix, sentName, type) => {
  await uploadTerminalFile("11", (await createPhoto(name)) + suffix);
  const form = backend.requests[0]?.body as FormData;
  const file = form.get("file") as File;
  expect(file.name).toMatch(sentName);
  expect(file.type).toBe(type);
});

test.each<[string, ScriptedAnswer, object]>([
  [
    "a refusal",
    { status: 413, body: { error: "TOO_LARGE", message: "Foto terlalu besar" } },
    { ok: false, status: 413, errorCode: "TOO_LARGE", serverMessage: "Foto terlalu besar" },
  ],
  ["an expired session", { status: 401, body: {} }, { ok: false, status: 401 }],
  ["a lost connection", { drop: "before" }, { ok: false, status: 0 }],
  [
    "an older answer",
    { body: { location: " HTTPS://f.test/1 " } },
    { data: { url: "HTTPS://f.test/1" } },
  ],
  ["an invalid address", { body: { data: { url: "ftp://f.test/1" } } }, { ok: false, status: 200 }],
])("handles %s", async (_what, answer, expected) => {
  backend.answerNext(UPLOADS, answer);
  expect(await uploadTerminalFile("11", await createPhoto())).toMatchObject(expected);
  expect(backend.requests).toHaveLength(1);
  expect(getSession()).not.toBeNull();
});

test("an upload fails after 25 seconds", async () => {
  const uri = await createPhoto();
  backend.answerNext(UPLOADS, { delayMs: 60_000 });
  stopTime();
  const answer = uploadTerminalFile("11", uri);
  await waitUntil(() => backend.requests.length > 0);
  jest.advanceTimersByTime(25_000);
  jest.useRealTimers();
  expect(await answer).toMatchObject({ ok: false, is: "silent", reason: "offline" });
});

test("sends nothing for a web address, an invalid terminal or without a backend", async () => {
  for (const uri of ["", "HTTPS://f.test/1.jpg"]) {
    expect(await uploadTerminalFile("11", uri)).toMatchObject({ ok: false, status: 400 });
  }
  expect(await uploadTerminalFile("..", await createPhoto())).toMatchObject({
    ok: false,
    status: 0,
  });
  setServerEnv("prod");
  expect(await uploadTerminalFile("11", await createPhoto())).toMatchObject({ reason: "need_be" });
  expect(backend.requests).toEqual([]);
});
