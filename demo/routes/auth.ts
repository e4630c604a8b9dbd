import { readRecord, readText } from "../../src/lib/api/reading";
import { ok, type Route, refuse } from "../route";
import { renewSession } from "../sessions";

export const authRoutes: Route[] = [
  {
    method: "POST",
    path: "api/v1/auth/terminal-refresh",
    handle({ body }, merchant) {
      const session = renewSession(merchant, readText(readRecord(body).refreshToken));
      if (!session) return refuse(401, "REFRESH_TOKEN_INVALID", "Sesi berakhir, masuk lagi.");
      return ok({ accessToken: session.accessToken, refreshToken: session.refreshToken });
    },
  },
];
