/*
 * Follows a proof photo from the camera through the upload to the deletion of its file. A small
 * component joins the hook to its card and a pay button, and records what the hook hands over at
 * each payment. The photos lie in a temporary folder that also serves as the picture cache, so
 * listing that folder shows which files still exist.
 */
import { mkdtemp, readdir, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { fireEvent, render, screen, waitFor } from "@testing-library/react-native";
import type { DemoBackend } from "../../../demo/backend";
import { connectTill } from "../../../tests/unit/device";
import { initDb } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { unitPictures } from "../../platform/pictures.unit";
import { AppButton } from "../../ui/Button";
import { ProofCard } from "./ProofCard";
import { usePaymentProof } from "./usePaymentProof";

let backend: DemoBackend;
let folder: string;
beforeEach(async () => {
  setLang("en");
  backend = await connectTill();
  folder = await mkdtemp(join(tmpdir(), "proof-"));
  unitPictures.cache = pathToFileURL(folder).href;
  await initDb();
});
afterEach(async () => {
  await backend.close();
  unitPictures.cache = "";
  await rm(folder, { recursive: true });
});

const uploadedAddresses: string[] = [];

function Pay() {
  const proof = usePaymentProof(true);
  // Pushes after the upload has settled, so a press that brings no uploaded photo leaves an entry
  // too.
  const pay = async () => uploadedAddresses.push(await proof.uploadProof());
  return (
    <>
      <ProofCard proof={proof} />
      <AppButton title="Pay" onPress={pay} />
    </>
  );
}

const isUploading = () => screen.queryByText("Uploading proof…") !== null;

async function press(name: string): Promise<void> {
  fireEvent.press(screen.getByRole("button", { name }));
  // Waits for the progress text to go, so that the next press doesn't meet a running upload.
  await waitFor(() => expect(isUploading()).toBe(false));
}

/** Sets the next photo that the camera takes. */
async function preparePhoto(name: string): Promise<void> {
  const path = join(folder, name);
  await writeFile(path, "photo");
  unitPictures.photo = { uri: pathToFileURL(path).href, width: 800, height: 600 };
}

test("each photo is uploaded once, at the payment, and deleted when it is retaken or the screen closes", async () => {
  await preparePhoto("a.jpg");
  const { unmount } = render(<Pay />);
  await press("Pay");
  await press("Take Proof Photo");
  // The dropped request makes this payment end without proof. The photo must survive that, because
  // the next press uploads it.
  backend.answerNext("POST api/v1/terminals/{id}/uploads", { drop: "before" });
  await press("Pay");
  expect(screen.queryByText("✓ Proof uploaded")).toBeNull();
  await press("Pay");
  await press("Pay");
  screen.getByText("✓ Proof uploaded");
  expect(await readdir(folder)).toEqual(["a.jpg"]);
  await preparePhoto("b.jpg");
  await press("Retake Photo");
  expect(screen.queryByText("✓ Proof uploaded")).toBeNull();
  await press("Pay");
  const [first, second] = [...backend.merchant.floor.uploads.keys()];
  // Five presses, two uploads: no photo yet, the dropped request, a.jpg, a.jpg's address again
  // without a second upload, then b.jpg.
  expect(uploadedAddresses).toEqual(["", "", first, first, second]);
  expect(await readdir(folder)).toEqual(["b.jpg"]);
  unmount();
  await waitFor(async () => expect(await readdir(folder)).toEqual([]));
});
