import { randomBytes } from "node:crypto";
import type { ServerResponse } from "node:http";
import { ApiPath } from "../src/backend/api/apiPath";
import type { MerchantEvent } from "./events";
import { type ApiRequest, FOR_OTHER_ORIGINS, send } from "./http";
import type { Merchant } from "./merchant";
import { matchPath, refuse, replyOf } from "./route";
import { findSession } from "./sessions";

const HEARTBEAT_MS = 15_000;
const MAX_REMEMBERED = 500;

type NumberedEvent = MerchantEvent & { id: string };

/** Answers a request for an event stream; false for any other, which is left alone. */
export type OpenEventStream = (request: ApiRequest, response: ServerResponse) => boolean;

/**
 * The streams of what happens on a terminal and in the queue of a branch. Whoever comes back names
 * the last event that they saw, and gets what they missed first.
 */
export function createEventStreams(merchant: Merchant): OpenEventStream {
  // A restarted backend counts anew, and devices drop an id that they have seen before.
  const run = randomBytes(4).toString("hex");
  const past: NumberedEvent[] = [];
  const open = new Set<(event: NumberedEvent) => void>();
  let count = 0;

  merchant.events.subscribe((event) => {
    count += 1;
    const numbered = { ...event, id: `${run}-${count}` };
    past.push(numbered);
    if (past.length > MAX_REMEMBERED) past.shift();
    for (const write of open) write(numbered);
  });

  return (request, response) => {
    const belongs = readStream(merchant, request);
    if (!belongs) return false;
    const { token = "" } = request.query;
    if (!findSession(merchant, { authorization: `Bearer ${token}` })) {
      send(response, replyOf(refuse(401, "TOKEN_EXPIRED", "Sesi berakhir, masuk lagi.")));
      return true;
    }

    response.writeHead(200, {
      ...FOR_OTHER_ORIGINS,
      "cache-control": "no-cache",
      "content-type": "text/event-stream",
    });
    response.flushHeaders();
    const write = (event: NumberedEvent) => {
      if (belongs(event)) response.write(format(event));
    };
    const lastSeen = request.headers["last-event-id"];
    if (lastSeen) past.slice(past.findIndex(({ id }) => id === lastSeen) + 1).forEach(write);
    open.add(write);
    const heartbeat = setInterval(() => response.write(": ping\n\n"), HEARTBEAT_MS);
    response.on("close", () => {
      open.delete(write);
      clearInterval(heartbeat);
    });
    return true;
  };
}

/** Which events the stream at this address has. */
function readStream(
  { branches }: Merchant,
  { method, path }: ApiRequest,
): ((event: MerchantEvent) => boolean) | undefined {
  if (method !== "GET") return undefined;
  const branchId = matchPath(ApiPath.queueEvents, path)?.id;
  if (branches.some(({ id }) => id === branchId)) {
    return (event) => event.branchId === branchId && !event.terminalId;
  }
  // Devices know a terminal by its id or by its code.
  const address = matchPath(ApiPath.terminalEvents, path)?.id;
  const terminal = branches
    .flatMap(({ terminals }) => terminals)
    .find(({ id, code }) => id === address || code === address);
  return terminal && ((event) => [terminal.id, terminal.code].includes(event.terminalId ?? ""));
}

const format = ({ id, type, payload }: NumberedEvent) =>
  `id: ${id}\nevent: ${type}\ndata: ${JSON.stringify(payload)}\n\n`;
