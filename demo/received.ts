import { isDeepStrictEqual } from "node:util";
import { readRecord, readText } from "../src/base/reading";
import type { Merchant, ReceivedRequest } from "./merchant";
import { idempotencyKeyOf } from "./orderRequest";
import { type Answer, ok, type Route, type RouteRequest, refuse } from "./route";

/**
 * Runs the route, and stores the request if it has an idempotency key and was accepted. After that,
 * the same request to a `once` route only gets the first answer again. A request to the same
 * address with the same key and another body is refused.
 */
export function runRoute(merchant: Merchant, route: Route, request: RouteRequest): Answer {
  const { method, path, headers, body } = request;
  const key = idempotencyKeyOf(request);
  const isSameRequest = (each: ReceivedRequest) => each.path === path && each.key === key;
  const earlier = key ? merchant.received.find(isSameRequest) : undefined;
  if (earlier && !isDeepStrictEqual(earlier.body, readRecord(body))) {
    return refuse(409, "IDEMPOTENCY_KEY_REUSED", "Kunci ini milik permintaan lain.");
  }
  if (earlier && route.once) return ok(earlier.answer);

  const answer = route.handle(request, merchant);
  if (key && !earlier && "data" in answer) {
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
