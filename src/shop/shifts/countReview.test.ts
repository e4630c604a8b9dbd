import type { DemoBackend } from "../../../demo/backend";
import { connectTill } from "../../../tests/unit/device";
import { keepOnlyItems } from "../../backend/outbox/outbox";
import { initDb } from "../../base/db/database";
import { clearPendingReviewSid, setPendingReviewSid } from "../drawer/cashSession";
import { cashCloseBe, cashOpenBe } from "./cashRegister";
import { approveCount, loadCountReview } from "./countReview";

let backend: DemoBackend;
beforeEach(async () => {
  backend = await connectTill("ratna");
  await initDb();
  keepOnlyItems([]);
  await clearPendingReviewSid();
});
afterEach(() => backend.close());

test("a count that the backend no longer has doesn't keep other counts from being approved", async () => {
  await cashOpenBe(0);
  await cashCloseBe("501", 90_000);
  // A session that the backend has deleted since.
  await setPendingReviewSid("77");
  await setPendingReviewSid("501");
  const offered = new Set<string>();
  for (const _ of [1, 2, 3]) {
    const review = await loadCountReview();
    if (!review) break;
    offered.add(review.sessionId);
    await approveCount(review.sessionId, "Ya");
  }
  expect([...offered]).toContain("501");
});
