/** What can go wrong between a till and this backend, on demand. */

import { setTimeout as wait } from "node:timers/promises";
import { createListeners } from "../src/base/listeners";
import { readRecord, readText } from "../src/base/reading";
import type { ApiRequest, Reply } from "./http";
import { type Method, matchPath, ok, type Route, refuse, replyOf } from "./route";

export type ScriptedAnswer = {
  /** With a status or a body, this is the answer and the route does not run. */
  status?: number;
  /** A text is sent as it stands, anything else as JSON. */
  body?: unknown;
  /** The route runs all the same, and only its answer is replaced. */
  isBooked?: boolean;
  /** Holds the answer back after the route has run; with `Infinity`, for good. */
  delayMs?: number;
  /** Cuts the connection instead of answering, before or after the route has run. */
  drop?: "before" | "after";
};

/** Such as "GET api/v1/branches" or "PUT api/merchant/orders/{id}/status"; "*" is all of them. */
export type ScriptedRoute = `${Method} ${string}` | "*";

/** What a public network puts in the place of every answer until somebody signs in to it. */
export const LOGIN_PAGE: ScriptedAnswer = {
  status: 200,
  body: "<!doctype html><title>Wi-Fi</title><h1>Sign in to use this network</h1>",
};

const UNREACHABLE = "unreachable";

/** The troubles that can be switched on by hand. */
export const TROUBLES: Readonly<Record<string, { label: string; answer?: ScriptedAnswer }>> = {
  none: { label: "Works" },
  [UNREACHABLE]: { label: "Can't be reached", answer: { drop: "before" } },
  lost: { label: "Books, but the answers get lost", answer: { drop: "after" } },
  hanging: { label: "Books, but never answers", answer: { delayMs: Number.POSITIVE_INFINITY } },
  login: { label: "Wi-Fi asks for a login", answer: LOGIN_PAGE },
  broken: { label: "Refuses with 503", answer: { status: 503 } },
};

type Script = { route: ScriptedRoute; answer: ScriptedAnswer; isLasting?: boolean };

export type Faults = ReturnType<typeof createFaults>;

export function createFaults() {
  let scripts: Script[] = [];
  let trouble = "none";
  let endTrouble = () => {};
  const cuts = createListeners();

  const answerAlways = (route: ScriptedRoute, answer: ScriptedAnswer) => {
    const script = { route, answer, isLasting: true };
    scripts.push(script);
    return () => {
      scripts = scripts.filter((each) => each !== script);
    };
  };

  return {
    answerNext(route: ScriptedRoute, answer: ScriptedAnswer): void {
      scripts.push({ route, answer });
    },
    /** Until the function that it gives is called. */
    answerAlways,
    /** What waits for one call of the route comes before what holds for all. */
    take(request: ApiRequest): ScriptedAnswer {
      const fitting = scripts.filter(({ route }) => isMeant(route, request));
      const script = fitting.find(({ isLasting }) => !isLasting) ?? fitting.at(-1);
      if (script && !script.isLasting) scripts = scripts.filter((each) => each !== script);
      return script?.answer ?? {};
    },
    /** The one that is switched on by hand. */
    getTrouble: () => trouble,
    isUnreachable: () => trouble === UNREACHABLE,
    /** The listener ends what is still connected. */
    onUnreachable: cuts.subscribe,
    setTrouble(name: string): void {
      endTrouble();
      trouble = name;
      const answer = TROUBLES[name]?.answer;
      endTrouble = answer ? answerAlways("*", answer) : () => {};
      if (trouble === UNREACHABLE) cuts.notify();
    },
  };
}

/** The demo's own addresses stay reachable, or nobody could end a trouble. */
function isMeant(route: ScriptedRoute, request: ApiRequest): boolean {
  if (route === "*") return !request.path.startsWith("demo/");
  const [method = "", path = ""] = route.split(" ");
  return fits({ method, path }, request);
}

export function fits(route: { method: string; path: string }, request: ApiRequest): boolean {
  return route.method === request.method && matchPath(route.path, request.path) !== undefined;
}

/** What is sent instead of the route's answer. A status alone gets the usual body for it. */
export function scriptedReply({ status, body }: ScriptedAnswer): Reply | undefined {
  if (body !== undefined) return { status: status ?? 200, body };
  if (status === undefined) return undefined;
  return replyOf(status < 400 ? ok({}, status) : refuse(status, `HTTP_${status}`, "Ditolak."));
}

/** Resolves when the answer is due, which can be never. */
export function holdBack({ delayMs = 0 }: ScriptedAnswer): Promise<void> | undefined {
  if (delayMs === Number.POSITIVE_INFINITY) return new Promise(() => {});
  return delayMs > 0 ? wait(delayMs, undefined, { ref: false }) : undefined;
}

export const troubleRoute = (faults: Faults): Route => ({
  method: "POST",
  path: "demo/trouble",
  handle({ body }) {
    const name = readText(readRecord(body).name);
    if (!Object.hasOwn(TROUBLES, name)) {
      return refuse(400, "TROUBLE_UNKNOWN", `One of: ${Object.keys(TROUBLES).join(", ")}.`);
    }
    faults.setTrouble(name);
    return ok({ name });
  },
});
