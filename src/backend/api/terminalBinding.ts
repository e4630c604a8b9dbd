/** How a device becomes a terminal at the backend, and ceases to be it. */

import {
  type JsonRecord,
  readNumber,
  readOptionalNumber,
  readRecord,
  readText,
  readYesNo,
} from "../../base/reading";
import type { TerminalTag } from "../../session/device/terminalTag";
import { pinVersionOf } from "../../session/grantStore";
import { isAboutPin } from "./answers";
import { type ApiResult, apiFetchInTime } from "./apiFetch";
import { ApiPath, fillPath } from "./apiPath";
import {
  askTerminalApi,
  readAnswer,
  readTag,
  refusal,
  type TerminalApiResult,
} from "./terminalApi";

export type BoundAnswer = {
  bound: boolean;
  /** The staff member who has lost their place there; empty when nobody has. */
  kickedUserId: string;
  tag: TerminalTag | "";
  /** On a customer display: the cashier terminal that it follows; empty when there is none. */
  pairedKasirId: string;
  pairedViewId: string;
};

/**
 * Answered with 409 when another device is that terminal: see `claimTerminalPin`. `send`: a device that is being
 * installed has a road of its own, `sendAsNewcomer`.
 */
export async function bindTerminal(
  terminalId: string,
  pin: string,
  deviceId: string,
  send: (path: string, options: { body: unknown }) => Promise<ApiResult> = apiFetchInTime,
): Promise<TerminalApiResult<BoundAnswer>> {
  const path = fillPath(ApiPath.terminalBind, { id: terminalId });
  return readAnswer(
    await send(path, { body: { pin, deviceId } }),
    (data) => ({
      bound: readYesNo(data.bound) !== false,
      kickedUserId: readText(data.kickedUserId),
      tag: readTag(data.tag),
      ...readPairing(data),
    }),
    refusal,
  );
}

/** Takes a terminal from the device that holds it. */
export function claimTerminalPin(
  terminalId: string,
  pin: string,
  deviceId: string,
): Promise<TerminalApiResult<BoundAnswer>> {
  return askTerminalApi(
    fillPath(ApiPath.terminalClaim, { id: terminalId }),
    { body: { pin, deviceId } },
    (data) => ({
      bound: readYesNo(data.bound) !== false,
      kickedUserId: readText(data.kickedUserId),
      tag: readTag(readRecord(data.terminal).tag ?? data.tag),
      ...readPairing({ ...data, ...readRecord(data.terminal) }),
    }),
    refusal,
  );
}

const readPairing = ({ pairedKasirId, pairedViewId }: JsonRecord) => ({
  pairedKasirId: readText(pairedKasirId),
  pairedViewId: readText(pairedViewId),
});

/** Tells whether the PIN is the terminal's. */
export function validateTerminalPin(
  terminalId: string,
  pin: string,
  userId?: string,
): Promise<TerminalApiResult<{ valid: boolean }>> {
  const path = fillPath(ApiPath.terminalValidatePin, { id: terminalId });
  const body = { pin, ...(userId && { userId }) };
  return askTerminalApi(
    path,
    { body },
    ({ valid }) => ({ valid: valid === true }),
    undefined,
    // Refused for any other reason, the question says nothing of the PIN. A terminal is locked after wrong ones.
    ({ status, code }) => (status === 423 || isAboutPin(code) ? { valid: false } : undefined),
  );
}

export function unbindTerminal(
  terminalId: string,
): Promise<TerminalApiResult<{ terminalId: string; bound: boolean }>> {
  return askTerminalApi(
    fillPath(ApiPath.terminalUnbind, { id: terminalId }),
    {},
    (data) => ({
      terminalId: readText(data.terminalId ?? terminalId),
      bound: data.bound === true,
    }),
    refusal,
  );
}

export function releaseTerminal(
  terminalId: string,
  deviceId: string,
): Promise<TerminalApiResult<{ released: true }>> {
  const path = fillPath(ApiPath.terminalRelease, { id: terminalId });
  return askTerminalApi(path, { body: { deviceId } }, () => ({ released: true }));
}

/** Lets another device sign in at the terminal: shown there as a QR code, and good for one use. */
type TerminalQrTicket = { qrToken: string; expiresAt: string; ttlSeconds: number };

export function issueTerminalQr(terminalId: string): Promise<TerminalApiResult<TerminalQrTicket>> {
  return askTerminalApi(
    fillPath(ApiPath.terminalQrIssue, { id: terminalId }),
    {},
    (data) => {
      const qrToken = readText(data.qrToken);
      const seconds = readNumber(data.ttlSeconds);
      if (qrToken === "") return undefined;
      return {
        qrToken,
        expiresAt: readText(data.expiresAt),
        ttlSeconds: Number.isFinite(seconds) && seconds > 0 ? Math.floor(seconds) : 60,
      };
    },
    refusal,
  );
}

type QrTerminal = {
  terminalId: string;
  terminalCode: string;
  merchantId: number;
  pinVersion: number;
};

export function consumeTerminalQr(
  terminalId: string,
  qrToken: string,
  deviceId?: string,
): Promise<TerminalApiResult<QrTerminal>> {
  return askTerminalApi(
    fillPath(ApiPath.terminalQrConsume, { id: terminalId }),
    { body: { qrToken, ...(deviceId && { deviceId }) } },
    (data) => {
      const terminalCode = readText(data.terminalCode);
      if (terminalCode === "") return undefined;
      return {
        terminalId: readText(data.terminalId ?? terminalId),
        terminalCode,
        merchantId: readOptionalNumber(data.merchantId) ?? 0,
        pinVersion: pinVersionOf(data.pinVersion),
      };
    },
    refusal,
  );
}
