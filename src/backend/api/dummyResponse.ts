import { fixtures } from "../fixtures/api";

type FixtureLookup = { found: boolean; body: unknown };

/**
 * Returns the built-in example answer for a path, as a new copy. `found` is false if there is none;
 * `body` is then that of an error.
 */
export function dummyResponse(path: string): FixtureLookup {
  const name = path.replace(/^\/+|\/+$/g, "");
  const [, terminalId] = /^api\/v1\/terminals\/([^/]+)\/supervisor-approve$/.exec(name) ?? [];
  if (terminalId) return { found: true, body: approvalFor(terminalId) };
  const fixture = Object.hasOwn(fixtures, name) ? fixtures[name] : undefined;
  return fixture
    ? { found: true, body: fixture().response }
    : { found: false, body: { ...NOT_FOUND, data: {} } };
}

function approvalFor(terminalId: string) {
  return {
    success: true,
    data: {
      approvalId: `dummy-${terminalId}-0001`,
      terminalId,
      action: "demo",
      approvedAt: new Date().toISOString(),
    },
  };
}

const NOT_FOUND = {
  name: "Not Found",
  message: "Endpoint belum punya dummy JSON.",
  code: "E422",
  status: 404,
  success: false,
} as const;
