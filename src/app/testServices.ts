import type { RootServices } from "./services";
import { rootServices } from "./wiring";

/** The services of a device on which little has been built yet, with parts of a test's own. */
export function createTestServices(parts: Partial<RootServices> = {}): RootServices & {
  notifications: { title: string; body: string; data: Record<string, string> }[];
} {
  const notifications: { title: string; body: string; data: Record<string, string> }[] = [];
  return {
    ...rootServices,
    notifyLocal: async (title, body, data) => {
      notifications.push({ title, body, data });
    },
    ...parts,
    notifications,
  };
}
