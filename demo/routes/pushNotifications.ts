import { readRecord } from "../../src/base/reading";
import { ok, type Route, refuse } from "../route";

export const pushNotificationRoutes: Route[] = [
  {
    method: "POST",
    path: "api/merchant/pos/device/register-push",
    signedIn: true,
    handle({ body }) {
      const { userId, terminalId, pushToken, platform } = readRecord(body);
      if (userId && terminalId && pushToken && platform) return ok({ registered: true });
      return refuse(422, "PUSH_REGISTRATION_INCOMPLETE", "Data pendaftaran belum lengkap.");
    },
  },
];
