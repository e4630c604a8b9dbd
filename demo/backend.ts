import { once } from "node:events";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import type { BuildSettings } from "../src/platform/buildSettings.types";
import { isForWebApp, pageSettingsFor, readAppFile } from "./appFiles";
import { serveDemoPage } from "./demoPage";
import { createEventStreams } from "./eventStreams";
import {
  createFaults,
  type Faults,
  faultRoute,
  isRequestForRoute,
  type ScriptedAnswer,
  scriptedReply,
  waitBeforeAnswer,
} from "./faults";
import { guestOrderRoute } from "./guestOrders";
import { type ApiRequest, type Reply, readRequest, sendReply } from "./http";
import { createKitchen } from "./kitchen";
import { createMerchant, type Merchant } from "./merchant";
import { answerInOtherWords, wording } from "./otherWords";
import { paymentRequirementRoute } from "./paymentRequirements";
import { servePrinterPage } from "./printerPage";
import { createPrinters, type Printers, printerRoutes } from "./printers";
import { runRoute } from "./received";
import { matchPath, type Route, refuse, wrapAnswer } from "./route";
import { authRoutes } from "./routes/auth";
import { branchRoutes } from "./routes/branches";
import { branchSettingsRoutes } from "./routes/branchSettings";
import { historyRoutes } from "./routes/history";
import { menuRoutes } from "./routes/menu";
import { olderRoutes } from "./routes/olderRoutes";
import { orderRoutes } from "./routes/orders";
import { peopleRoutes } from "./routes/people";
import { profileRoutes } from "./routes/profile";
import { pushNotificationRoutes } from "./routes/pushNotifications";
import { terminalRoutes } from "./routes/terminals";
import { tillRoutes } from "./routes/tills";
import { workforceRoutes } from "./routes/workforce";
import { type DemoSession, findSession, openSession } from "./sessions";
import { assignTerminal, findBranchTerminal, type TerminalAndBranch } from "./terminals";
import { serveUpload } from "./uploads";
import { acceptWebSockets, publishEventRoute } from "./webSockets";

const routes: Route[] = [
  ...authRoutes,
  ...branchRoutes,
  ...terminalRoutes,
  ...profileRoutes,
  ...orderRoutes,
  ...workforceRoutes,
  ...pushNotificationRoutes,
  ...menuRoutes,
  ...branchSettingsRoutes,
  ...peopleRoutes,
  ...historyRoutes,
  ...tillRoutes,
  ...olderRoutes,
  publishEventRoute,
  guestOrderRoute,
];

export type DemoBackendOptions = {
  /** The port to listen on. Any free port if omitted. */
  port?: number;
  host?: string;
  /** The folder with the built web app. If given, this backend also serves the app. */
  staticDir?: string;
  /** Settings for the served app. If omitted, it gets this backend's address. */
  settings?: Partial<BuildSettings>;
};

/**
 * An API request with the status of its answer. `status` is undefined until the answer is sent. It
 * stays so if the connection is cut instead, or if the route throws an error.
 */
type RecordedRequest = ApiRequest & { status?: number };

export type { ScriptedAnswer };

export type DemoBackend = {
  url: string;
  merchant: Merchant;
  /** Every API request so far, oldest first. */
  requests: RecordedRequest[];
  /**
   * Replaces or delays the answer to the next call of a route, such as "GET api/v1/branches", or
   * cuts the connection. If several answers were set, each call uses one, in the order in which
   * they were set.
   */
  answerNext: Faults["answerNext"];
  /**
   * Holds back the answer to the next call of a route until `send` is called. `arrived` is resolved
   * when the request has arrived and its route has run. With these, a test can do something during
   * a request, however slow the machine is.
   */
  holdNext: Faults["holdNext"];
  /**
   * Replaces or delays the answer to every call of a route, or cuts the connection. "*" means all
   * routes except the demo's own. Answers that were set with `answerNext` are used first. Returns a
   * function that ends this.
   */
  answerAlways: Faults["answerAlways"];
  /** The demo's printers, with all that the tills have printed. */
  printers: Printers;
  /** Opens a session for a staff member. Neither binds the terminal nor ends other sessions. */
  signIn(username: string, place?: { terminalId?: string; deviceId?: string }): DemoSession;
  /** Binds a terminal to a made-up device, which signs out the terminal's user. */
  takeOver(terminalCode: string): void;
  /**
   * Pairs the customer display `viewId` with the till `kasirId`, instead of the till that it had
   * before.
   */
  pairTerminalView(viewId: string, kasirId: string): void;
  /** Returns the number of open websockets. */
  countChannels(): number;
  /** Closes all websockets and event streams, as a lost network does. */
  cutChannels(): void;
  close(): Promise<void>;
};

/**
 * Starts a merchant's backend that keeps its data in memory, for development, tests and a first
 * try.
 */
export async function startDemoBackend(options: DemoBackendOptions = {}): Promise<DemoBackend> {
  const { port = 0, host = "127.0.0.1", staticDir, settings } = options;
  const merchant = createMerchant();
  const requests: RecordedRequest[] = [];
  const faults = createFaults();
  const printers = createPrinters();
  const allRoutes = [
    ...routes,
    paymentRequirementRoute,
    faultRoute(faults),
    ...printerRoutes(printers),
  ];
  const kitchen = createKitchen(merchant);
  const streams = createEventStreams(merchant, kitchen);

  async function serve(incoming: IncomingMessage, response: ServerResponse): Promise<void> {
    const request = await readRequest(incoming);
    if (request.method === "OPTIONS") return sendReply(response, { status: 204, body: "" });

    const page =
      serveDemoPage(request, merchant, faults) ??
      servePrinterPage(request, merchant, printers) ??
      (await serveUpload(request, merchant));
    if (page) return sendReply(response, page);

    const route = allRoutes.find((each) => isRequestForRoute(each, request));
    if (staticDir && !route && isForWebApp(request)) {
      const file = await readAppFile(staticDir, request.path, settings ?? pageSettingsFor(request));
      const missing = refuse(404, "FILE_NOT_FOUND", "Berkas tidak ditemukan.");
      return sendReply(response, file ?? wrapAnswer(missing));
    }

    const recorded: RecordedRequest = { ...request };
    requests.push(recorded);
    const script = faults.take(request);
    const isScripted = Object.keys(script).length > 0;
    if (!isScripted && streams.open(request, response)) {
      recorded.status = response.statusCode;
      return;
    }
    const scripted = scriptedReply(script);
    const isLost = script.drop === "before" || (scripted && !script.isBooked);
    const answer = isLost ? undefined : answerWithRoute(route, request);
    const reply = scripted ?? answer;
    await waitBeforeAnswer(script);
    if (!reply || script.drop) {
      incoming.socket.destroy();
      return;
    }
    recorded.status = reply.status;
    sendReply(response, reply);
  }

  function answerWithRoute(route: Route | undefined, request: ApiRequest): Reply {
    if (!route) return wrapAnswer(refuse(404, "ROUTE_NOT_FOUND", "Alamat API tidak dikenal."));
    const session = findSession(merchant, request.headers);
    if (route.signedIn && !session) {
      return wrapAnswer(refuse(401, "TOKEN_EXPIRED", "Sesi berakhir, masuk lagi."));
    }
    const params = matchPath(route.path, request.path) ?? {};
    const routeRequest = { ...request, params, session };
    const reply = wording.isOther
      ? answerInOtherWords(merchant, route, routeRequest)
      : wrapAnswer(runRoute(merchant, route, routeRequest));
    if (request.method !== "GET") kitchen.tellNews();
    return reply;
  }

  function requireTerminal(idOrCode: string): TerminalAndBranch {
    const place = findBranchTerminal(merchant, idOrCode);
    if (!place) throw new Error(`No terminal is called ${idOrCode}.`);
    return place;
  }

  const server = createServer((incoming, response) => {
    serve(incoming, response).catch((error) => {
      console.error(error);
      sendReply(response, wrapAnswer(refuse(500, "INTERNAL_ERROR", "Kesalahan server.")));
    });
  });
  // If a connection was used before and is then cut, a browser silently repeats the request. So
  // each request gets a new connection: only then does the app notice a scripted cut.
  server.maxRequestsPerSocket = 1;
  const channels = acceptWebSockets(server, merchant, kitchen, faults);
  const cutChannels = () => {
    channels.cut();
    streams.cut();
  };
  faults.onUnreachable(cutChannels);
  server.listen(port, host);
  await once(server, "listening");

  return {
    url: `http://${host}:${(server.address() as AddressInfo).port}`,
    merchant,
    requests,
    answerNext: faults.answerNext,
    holdNext: faults.holdNext,
    answerAlways: faults.answerAlways,
    printers,
    signIn(username, place) {
      const staff = merchant.staff.find((each) => each.username === username);
      if (!staff) throw new Error(`Nobody is called ${username}.`);
      return openSession(merchant, staff, place);
    },
    takeOver(terminalCode) {
      assignTerminal(merchant, requireTerminal(terminalCode).terminal, "another-device");
    },
    pairTerminalView(viewId, kasirId) {
      requireTerminal(viewId).terminal.pairedKasirId = kasirId;
    },
    countChannels: channels.count,
    cutChannels,
    async close() {
      server.close();
      channels.cut();
      server.closeAllConnections();
      await once(server, "close");
    },
  };
}
