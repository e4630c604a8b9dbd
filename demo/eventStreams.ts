import { randomBytes } from "node:crypto";
import type { ServerResponse } from "node:http";
import { ApiPath } from "../src/backend/api/apiPath";
import { readText } from "../src/base/reading";
import type { Terminal } from "./branches";
import type { MerchantEvent } from "./events";
import { type ApiRequest, CORS_HEADERS, sendReply } from "./http";
import type { DemoKitchen } from "./kitchen";
import type { Merchant } from "./merchant";
import { matchPath, refuse, wrapAnswer } from "./route";
import { findSession } from "./sessions";
import { findBranchTerminal } from "./terminals";

const HEARTBEAT_MS = 15_000;
const MAX_STORED_EVENTS = 500;

type NumberedEvent = MerchantEvent & { id: string };

type EventStreams = {
  /**
   * Answers a request for an event stream. Returns false for any other request, without answering
   * it.
   */
  open(request: ApiRequest, response: ServerResponse): boolean;
  /** Closes every stream, as a lost network does. */
  cut(): void;
};

type Stream = {
  belongs: (event: MerchantEvent) => boolean;
  /** On a queue stream: the id of the branch whose queue board it sends. */
  queueOf?: string;
};

/**
 * Serves the event streams of terminals and of branches' queue boards. A device that connects again
 * sends the id of the last event that it got, and first gets the events that it missed, but not
 * more than the last 500. A queue stream also sends the whole board: on connecting, after each
 * change, and with each heartbeat.
 */
export function createEventStreams(merchant: Merchant, kitchen: DemoKitchen): EventStreams {
  // Makes the event ids of each run unique. A restarted backend counts from 1 again, and devices
  // ignore ids that they have seen before.
  const run = randomBytes(4).toString("hex");
  const recentEvents: NumberedEvent[] = [];
  const open = new Map<ServerResponse, (event: NumberedEvent) => void>();
  let count = 0;

  merchant.events.subscribe((event) => {
    count += 1;
    const numbered = { ...event, id: `${run}-${count}` };
    recentEvents.push(numbered);
    if (recentEvents.length > MAX_STORED_EVENTS) recentEvents.shift();
    for (const write of open.values()) write(numbered);
    // When a till calls a number, the devices first get the call itself, above. Then the board
    // shows the order as ready, and the devices get the whole board, which replaces what the call
    // has shown.
    const branchTerminal =
      event.type === "call" && findBranchTerminal(merchant, event.terminalId ?? "");
    if (branchTerminal) kitchen.call(branchTerminal.branch.id, readText(event.payload.ticket));
  });

  function openStream(request: ApiRequest, response: ServerResponse): boolean {
    const stream = readStream(merchant, request);
    if (!stream) return false;
    const { token = "" } = request.query;
    if (!findSession(merchant, { authorization: `Bearer ${token}` })) {
      sendReply(response, wrapAnswer(refuse(401, "TOKEN_EXPIRED", "Sesi berakhir, masuk lagi.")));
      return true;
    }

    response.writeHead(200, {
      ...CORS_HEADERS,
      "cache-control": "no-cache",
      "content-type": "text/event-stream",
    });
    response.flushHeaders();
    const write = (event: NumberedEvent) => {
      if (stream.belongs(event)) response.write(formatEvent(event));
    };
    const sendBoard = () => {
      if (!stream.queueOf) return;
      const board = JSON.stringify(kitchen.readBoard(stream.queueOf));
      response.write(`event: queue\ndata: ${board}\n\n`);
    };
    const lastEventId = request.headers["last-event-id"];
    if (lastEventId)
      recentEvents.slice(recentEvents.findIndex(({ id }) => id === lastEventId) + 1).forEach(write);
    open.set(response, write);
    sendBoard();
    const stopListening = kitchen.onBoardNews(sendBoard);
    const heartbeat = setInterval(() => {
      response.write(": ping\n\n");
      // Numbers disappear from the board after some time, without an event. Also, a device that
      // gets no messages considers its board outdated.
      sendBoard();
    }, HEARTBEAT_MS);
    response.on("close", () => {
      open.delete(response);
      stopListening();
      clearInterval(heartbeat);
    });
    return true;
  }

  return {
    open: openStream,
    cut() {
      for (const response of open.keys()) response.destroy();
    },
  };
}

function readStream({ branches }: Merchant, { method, path }: ApiRequest): Stream | undefined {
  if (method !== "GET") return undefined;
  const branchId = matchPath(ApiPath.queueEvents, path)?.id;
  const branch = branches.find(({ id }) => id === branchId);
  if (branch) {
    return {
      queueOf: branch.id,
      belongs: ({ type, terminalId, ...event }) =>
        terminalId
          ? type === "call" && branch.terminals.some((each) => hasIdOrCode(each, terminalId))
          : event.branchId === branch.id,
    };
  }
  const address = matchPath(ApiPath.terminalEvents, path)?.id;
  const terminal = branches
    .flatMap(({ terminals }) => terminals)
    .find((each) => hasIdOrCode(each, address));
  return terminal && { belongs: ({ terminalId }) => hasIdOrCode(terminal, terminalId) };
}

/** Devices name a terminal by its id or by its code. */
const hasIdOrCode = ({ id, code }: Terminal, name?: string) => id === name || code === name;

const formatEvent = ({ id, type, payload }: NumberedEvent) =>
  `id: ${id}\nevent: ${type}\ndata: ${JSON.stringify(payload)}\n\n`;
