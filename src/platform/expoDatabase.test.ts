import { openExpoDatabase } from "./expoDatabase";

type Connection = { isReleased: boolean };

let mockIsStorageFull = false;
let mockConnection: Connection | undefined;

// Behaves as the package does on Android: it returns the same connection until that one is closed.
jest.mock("expo-sqlite", () => ({
  openDatabaseAsync: async () => {
    mockConnection ??= { isReleased: false };
    const connection = mockConnection;
    return {
      execAsync: async () => {
        if (connection.isReleased) throw new Error("The connection was released.");
        if (mockIsStorageFull) throw new Error("disk I/O error");
      },
      closeAsync: async () => {
        mockConnection = undefined;
      },
    };
  },
}));

test("a database that couldn't be set up with a full storage opens once there is room", async () => {
  mockIsStorageFull = true;
  const firstConnection = openExpoDatabase("shop.db", "PRAGMA journal_mode = WAL");
  const connection = mockConnection;
  await expect(firstConnection).rejects.toThrow("disk I/O error");

  mockIsStorageFull = false;
  const database = await openExpoDatabase("shop.db", "PRAGMA journal_mode = WAL");
  // The package releases the first connection as soon as JavaScript no longer refers to it.
  if (connection) connection.isReleased = true;
  await expect(database.exec("SELECT 1")).resolves.toBeUndefined();
});
