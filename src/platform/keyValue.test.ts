import { setTimeout as mockWait } from "node:timers/promises";
import { keyValue } from "./keyValue.android";

const mockValues = new Map<string, string>();

jest.mock("expo-sqlite/kv-store", () => ({
  __esModule: true,
  default: {
    getItemAsync: async (key: string) => mockValues.get(key) ?? null,
    setItemAsync: async (key: string, text: string) => {
      await mockWait(10);
      if (text === "refused") throw new Error("no");
      mockValues.set(key, text);
    },
    removeItemAsync: async (key: string) => mockValues.delete(key),
  },
}));

test("on Android, the last call for a key counts, however long earlier ones take", async () => {
  const refused = keyValue.setItem("session", "refused").catch(() => "refused");
  void keyValue.setItem("session", "budi");
  expect(await keyValue.getItem("session")).toBe("budi");
  void keyValue.setItem("session", "siti");
  await keyValue.removeItem("session");
  await mockWait(20);
  expect([await refused, mockValues.size]).toEqual(["refused", 0]);
});
