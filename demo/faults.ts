/** Simulates faults between a till and this backend, such as errors, delays and lost answers. */

import { setTimeout as pause } from "node:timers/promises";
import { createListeners } from "../src/base/listeners";
import { readRecord, readText } from "../src/base/reading";
import type { ApiRequest, Reply } from "./http";
import { type Method, matchPath, ok, type Route, refuse, wrapAnswer } from "./route";

export type ScriptedAnswer = {
  /**
   * The answer's HTTP status. If `status` or `body` is given, the route doesn't run, unless
   * `isBooked` is true.
   */
  status?: number;
  /** The answer's body. A text is sent as it is, anything else as JSON. */
  body?: unknown;
  /** Runs the route although its answer is replaced. */
  isBooked?: boolean;
  /**
   * How much later the answer is sent. If the route runs, it runs before this delay. With
   * `Infinity`, the answer is never sent.
   */
  delayMs?: number;
  /** Called after the route. The answer is sent when the returned promise is resolved. */
  wait?: () => Promise<void>;
  /** Cuts the connection instead of answering. With "before", the route doesn't run. */
  drop?: "before" | "after";
};

/**
 * A method with a path, such as "GET api/v1/branches" or "PUT api/merchant/orders/{id}/status". "*"
 * means all routes except the demo's own.
 */
export type RouteOrAll = `${Method} ${string}` | "*";

/** What a public Wi-Fi network answers to every request until the user has logged in to it. */
export const LOGIN_PAGE: ScriptedAnswer = {
  status: 200,
  body: "<!doctype html><title>Wi-Fi</title><h1>Sign in to use this network</h1>",
};

const UNREACHABLE = "unreachable";

/** The faults that the demo page can switch on, by name. "none" switches the current fault off. */
export const FAULTS: Readonly<Record<string, { label: string; answer?: ScriptedAnswer }>> = {
  none: { label: "Works" },
  [UNREACHABLE]: { label: "Can't be reached", answer: { drop: "before" } },
  lost: { label: "Books, but the answers get lost", answer: { drop: "after" } },
  hanging: { label: "Books, but never answers", answer: { delayMs: Number.POSITIVE_INFINITY } },
  login: { label: "Wi-Fi asks for a login", answer: LOGIN_PAGE },
  broken: { label: "Refuses with 503", answer: { status: 503 } },
};

/** Creates a promise, and the function that resolves it. */
function createPromise() {
  let resolve = () => {};
  const promise = new Promise<void>((resolvePromise) => {
    resolve = resolvePromise;
  });
  return { promise, resolve };
}

type Script = { route: RouteOrAll; answer: ScriptedAnswer; isLasting?: boolean };

export type Faults = ReturnType<typeof createFaults>;

export function createFaults() {
  let scripts: Script[] = [];
  let faultName = "none";
  let endFault = () => {};
  const unreachableListeners = createListeners();

  const answerAlways = (route: RouteOrAll, answer: ScriptedAnswer) => {
    const script = { route, answer, isLasting: true };
    scripts.push(script);
    return () => {
      scripts = scripts.filter((each) => each !== script);
    };
  };

  return {
    answerNext(route: RouteOrAll, answer: ScriptedAnswer): void {
      scripts.push({ route, answer });
    },
    /** Returns a function that ends this. */
    answerAlways,
    holdNext(route: RouteOrAll, answer: ScriptedAnswer = {}) {
      const arrival = createPromise();
      const release = createPromise();
      const wait = () => {
        arrival.resolve();
        return release.promise;
      };
      scripts.push({ route, answer: { ...answer, wait } });
      return { arrived: arrival.promise, send: release.resolve };
    },
    /**
     * Returns the scripted answer to a request; an empty object if there is none. An answer for one
     * call is used before a lasting one, and is then removed.
     */
    take(request: ApiRequest): ScriptedAnswer {
      const matching = scripts.filter(({ route }) => isScriptForRequest(route, request));
      const script = matching.find(({ isLasting }) => !isLasting) ?? matching.at(-1);
      if (script && !script.isLasting) scripts = scripts.filter((each) => each !== script);
      return script?.answer ?? {};
    },
    /** The name of the fault that is switched on; "none" without one. */
    getTrouble: () => faultName,
    isUnreachable: () => faultName === UNREACHABLE,
    /**
     * Calls the listener when the backend becomes unreachable, so that it can close open
     * connections.
     */
    onUnreachable: unreachableListeners.subscribe,
    setTrouble(name: string): void {
      endFault();
      faultName = name;
      const answer = FAULTS[name]?.answer;
      endFault = answer ? answerAlways("*", answer) : () => {};
      if (faultName === UNREACHABLE) unreachableListeners.notify();
    },
  };
}

/**
 * Whether a script for `route` applies to the request. "*" leaves out the demo's own addresses:
 * otherwise nobody could switch a fault off.
 */
function isScriptForRequest(route: RouteOrAll, request: ApiRequest): boolean {
  if (route === "*") return !request.path.startsWith("demo/");
  const [method = "", path = ""] = route.split(" ");
  return isRequestForRoute({ method, path }, request);
}

export function isRequestForRoute(
  route: { method: string; path: string },
  request: ApiRequest,
): boolean {
  return route.method === request.method && matchPath(route.path, request.path) !== undefined;
}

/**
 * The scripted reply that replaces the route's own; undefined if there is none. If the script has
 * only a status, the body is the backend's usual one for a success or a refusal.
 */
export function scriptedReply({ status, body }: ScriptedAnswer): Reply | undefined {
  if (body !== undefined) return { status: status ?? 200, body };
  if (status === undefined) return undefined;
  return wrapAnswer(status < 400 ? ok({}, status) : refuse(status, `HTTP_${status}`, "Ditolak."));
}

/** Waits as long as the script delays the answer. Never resolves if the delay is `Infinity`. */
export function waitBeforeAnswer({ delayMs = 0, wait }: ScriptedAnswer): Promise<void> | undefined {
  if (wait) return wait();
  if (delayMs === Number.POSITIVE_INFINITY) return new Promise(() => {});
  return delayMs > 0 ? pause(delayMs, undefined, { ref: false }) : undefined;
}

export const faultRoute = (faults: Faults): Route => ({
  method: "POST",
  path: "demo/trouble",
  handle({ body }) {
    const name = readText(readRecord(body).name);
    if (!Object.hasOwn(FAULTS, name)) {
      return refuse(400, "TROUBLE_UNKNOWN", `One of: ${Object.keys(FAULTS).join(", ")}.`);
    }
    faults.setTrouble(name);
    return ok({ name });
  },
});
