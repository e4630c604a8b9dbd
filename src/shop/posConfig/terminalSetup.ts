/**
 * Creates, changes and pairs the terminals of a branch in the backend, and fetches their settings
 * and users.
 */

import { ApiPath, fillPath } from "../../backend/api/apiPath";
import {
  askTerminalApi,
  failureWithReason,
  readTerminal,
  type TerminalApiResult,
  type TerminalInfo,
} from "../../backend/api/terminalApi";
import { firstNonNull, isRecord, readRecord, readText } from "../../base/reading";
import { type PosConfig, readPosConfig } from "./posConfig";

export function createTerminal(
  branchId: string,
  { name, tag, terminalCode }: { name: string; tag: string; terminalCode?: string },
): Promise<TerminalApiResult<TerminalInfo>> {
  const body = { name, tag, ...(terminalCode && { terminalCode }) };
  const path = fillPath(ApiPath.createTerminal, { id: branchId });
  return askTerminalApi(path, { body }, readTerminal, failureWithReason);
}

/** Changes the given fields of a terminal, and leaves the others as they are. */
export function patchTerminal(
  terminalId: string,
  fields: Readonly<Record<string, unknown>>,
): Promise<TerminalApiResult<TerminalInfo>> {
  const path = fillPath(ApiPath.patchTerminal, { id: terminalId });
  return askTerminalApi(path, { method: "PATCH", body: fields }, readTerminal, failureWithReason);
}

export function deleteTerminal(
  terminalId: string,
): Promise<TerminalApiResult<{ terminalId: string }>> {
  return askTerminalApi(
    fillPath(ApiPath.deleteTerminal, { id: terminalId }),
    { method: "DELETE" },
    (data) => ({ terminalId: readText(data.terminalId ?? terminalId) }),
    failureWithReason,
  );
}

/** Sets the PIN that staff must type to bind a device to this terminal. */
export function setTerminalPin(
  terminalId: string,
  pin: string,
): Promise<TerminalApiResult<{ updated: true }>> {
  const path = fillPath(ApiPath.setTerminalPin, { id: terminalId });
  return askTerminalApi(path, { body: { pin } }, () => ({ updated: true }), failureWithReason);
}

/** Pairs a customer display with a cashier terminal, whose orders it then shows. */
export function pairTerminalView(
  viewId: string,
  kasirId: string,
): Promise<TerminalApiResult<{ paired: true; pairedKasirId: string }>> {
  return askTerminalApi(
    fillPath(ApiPath.pairView, { viewId }),
    { body: { kasirId } },
    (data) => ({
      paired: true,
      pairedKasirId: readText(firstNonNull(data, "pairedKasirId", "kasirId") ?? kasirId),
    }),
    failureWithReason,
  );
}

export function unpairTerminalView(
  viewId: string,
): Promise<TerminalApiResult<{ paired: boolean }>> {
  return askTerminalApi(
    fillPath(ApiPath.unpairView, { viewId }),
    { method: "DELETE" },
    ({ paired }) => ({ paired: paired === true }),
    failureWithReason,
  );
}

/**
 * Fetches a terminal's settings. Those that the answer leaves out get default values. An answer
 * with something else in their place, such as a text, counts as a failure.
 */
export function fetchTerminalPosConfig(terminalId: string): Promise<TerminalApiResult<PosConfig>> {
  const path = fillPath(ApiPath.terminalPosConfig, { id: terminalId });
  return askTerminalApi(path, { method: "GET" }, (_, { data: config }) =>
    isRecord(config) ? readPosConfig(config) : undefined,
  );
}

type TerminalOccupant = {
  userId: string;
  username: string;
  name: string;
  loginAt: string;
};

/** Fetches who is signed in on a terminal; null if nobody is. */
export function fetchOccupant(
  terminalId: string,
): Promise<TerminalApiResult<{ occupant: TerminalOccupant | null }>> {
  const path = fillPath(ApiPath.terminalOccupant, { id: terminalId });
  return askTerminalApi(path, { method: "GET", mayBeNull: true }, (data) => {
    const { userId, username, name, loginAt } = readRecord(data.occupant ?? data);
    const occupant = {
      userId: readText(userId),
      username: readText(username),
      name: readText(name),
      loginAt: readText(loginAt),
    };
    return { occupant: occupant.userId === "" ? null : occupant };
  });
}
