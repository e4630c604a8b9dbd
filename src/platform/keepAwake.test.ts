// Loaded by its full file name. Without ".ts", the unit tests would load `keepAwake.unit.ts`.
const { stayAwake } = jest.requireActual<typeof import("./keepAwake")>("./keepAwake.ts");

type AppWindow = { isKeptOn: boolean };

let mockWindow: AppWindow | null = null;

// Behaves as the package does on Android.
jest.mock("expo-keep-awake", () => {
  const tags = new Set<string>();
  const findWindow = () => {
    if (!mockWindow) throw new Error("The current activity is no longer available");
    return mockWindow;
  };
  return {
    activateKeepAwakeAsync: async (tag: string) => {
      const window = findWindow();
      if (tags.size === 0) window.isKeptOn = true;
      tags.add(tag);
    },
    deactivateKeepAwake: async (tag: string) => {
      const window = findWindow();
      if (tags.size === 1 && tags.has(tag)) window.isKeptOn = false;
      tags.delete(tag);
    },
  };
});

const isKeptOn = async () => {
  await new Promise(setImmediate);
  return mockWindow?.isKeptOn;
};

test("the screen stays on until nothing needs it any more, also in a window that opens later", async () => {
  mockWindow = { isKeptOn: false };
  const endKitchen = stayAwake("kitchen");
  const endIdle = stayAwake("idle");
  endIdle();
  expect(await isKeptOn()).toBe(true);

  // Android closes the window, but the app goes on.
  mockWindow = null;
  endKitchen();
  await isKeptOn();
  mockWindow = { isKeptOn: false };
  const end = stayAwake("display");
  expect(await isKeptOn()).toBe(true);
  end();
  expect(await isKeptOn()).toBe(false);
});
