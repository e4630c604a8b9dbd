import { readRecord, readText } from "../src/base/reading";
import type { Merchant, Received } from "./merchant";
import { idempotencyKeyOf } from "./orderRequest";
import { type Answer, ok, type Route, type RouteRequest } from "./route";

/** Lets the route answer, and keeps what came with an idempotency key and was accepted. */
export function receive(merchant: Merchant, route: Route, request: RouteRequest): Answer {
  const { method, path, headers, body } = request;
  const key = idempotencyKeyOf(request);
  const isKnown = (each: Received) => each.path === path && each.key === key;
  const earlier = key && route.once ? merchant.received.find(isKnown) : undefined;
  if (earlier) return ok(earlier.answer);

  const answer = route.handle(request, merchant);
  if (key && "data" in answer && !merchant.received.some(isKnown)) {
    merchant.received.push({
      method,
      path,
      key,
      body: readRecord(body),
      terminalCode: readText(headers["x-terminal-code"]),
      branchId: readText(headers["x-branch-id"]),
      at: new Date().toISOString(),
      answer: answer.data,
    });
  }
  return answer;
}
