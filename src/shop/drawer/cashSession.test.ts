import { keyValue } from "../../platform/keyValue";

/** Loads the modules anew, as after a restart of the app. */
function restart() {
  jest.resetModules();
  return {
    ...(require("./cashSession") as typeof import("./cashSession")),
    ...(require("./drawerKey") as typeof import("./drawerKey")),
  };
}

test.each([
  ["the id alone", "501"],
  [
    "one id with the key of its drawer",
    JSON.stringify({ id: "501", place: restart().currentDrawerKey() }),
  ],
])(
  "a review that an earlier version of the app has stored comes before later ones: %s",
  async (_, text) => {
    await keyValue.setItem("tamboru.be.pendingReviewSid", text);
    await restart().setPendingReviewSid("502", 75_000);
    const { getPendingReviewSid, clearPendingReviewSid } = restart();
    expect(await getPendingReviewSid()).toBe("501");
    await clearPendingReviewSid("501");
    const restarted = restart();
    expect(await restarted.getPendingReviewSid()).toBe("502");
    expect(await restarted.findExpectedCash("502")).toBe(75_000);
  },
);
