/**
 * The servers that a user can choose, with their addresses. The app sends requests only to the
 * "custom" server. If another one is chosen, or if "custom" has no address, the app works with its
 * own data.
 */

export const SERVER_ENVS = ["prod", "dev", "staging", "custom"] as const;
export type ServerEnv = (typeof SERVER_ENVS)[number];

export const ENV_BASE_URL: Readonly<Record<ServerEnv, string>> = {
  prod: "https://api.tamboru.example/api/web",
  dev: "https://dev.tamboru.example/api/web",
  staging: "https://staging.tamboru.example/api/web",
  custom: "",
};

export const WS_URL: Readonly<Record<ServerEnv, string>> = {
  prod: "wss://ws.tamboru.example/ws",
  dev: "wss://dev.tamboru.example/wss-self-order",
  staging: "wss://self-order.staging.tamboru.example/wss-self-order",
  custom: "",
};

export const WEB_URLS = {
  /** The page on which a merchant signs up. */
  register: "https://www.tamboru.example/register",
  login: "https://api.tamboru.example/login",
} as const;
