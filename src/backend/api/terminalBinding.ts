/** Binds the device to a terminal in the backend, and releases it. */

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
import { isPinErrorCode } from "./answers";
import { type ApiResult, apiFetchWithTimeout } from "./apiFetch";
import { ApiPath, fillPath } from "./apiPath";
import {
  askTerminalApi,
  failureWithReason,
  readTag,
  type TerminalApiResult,
  toTerminalResult,
} from "./terminalApi";

export type BindingResult = {
  /** False if the backend has answered with a success, but hasn't bound the device. */
  bound: boolean;
  /**
   * The id of the staff member who was signed out at the terminal by this binding; empty if there
   * is none.
   */
  kickedUserId: string;
  tag: TerminalTag | "";
  /** On a customer display: the id of the cashier terminal whose orders it shows; else empty. */
  pairedKasirId: string;
  pairedViewId: string;
};

/**
 * Binds the device to a terminal in the backend, with the terminal's PIN. Fails with the status 409
 * if another device holds the terminal; `claimTerminalPin` takes it from that device. `send`: sends
 * the request. A device that is being installed passes `postWithoutSession`.
 */
export async function bindTerminal(
  terminalId: string,
  pin: string,
  deviceId: string,
  send: (path: string, options: { body: unknown }) => Promise<ApiResult> = apiFetchWithTimeout,
): Promise<TerminalApiResult<BindingResult>> {
  const path = fillPath(ApiPath.terminalBind, { id: terminalId });
  return toTerminalResult(
    await send(path, { body: { pin, deviceId } }),
    (data) => ({
      bound: readYesNo(data.bound) !== false,
      kickedUserId: readText(data.kickedUserId),
      tag: readTag(data.tag),
      ...readPairing(data),
    }),
    failureWithReason,
  );
}

/**
 * Binds the device to a terminal, even if another device holds the terminal. The other device loses
 * it.
 */
export function claimTerminalPin(
  terminalId: string,
  pin: string,
  deviceId: string,
): Promise<TerminalApiResult<BindingResult>> {
  return askTerminalApi(
    fillPath(ApiPath.terminalClaim, { id: terminalId }),
    { body: { pin, deviceId } },
    (data) => ({
      bound: readYesNo(data.bound) !== false,
      kickedUserId: readText(data.kickedUserId),
      tag: readTag(readRecord(data.terminal).tag ?? data.tag),
      ...readPairing({ ...data, ...readRecord(data.terminal) }),
    }),
    failureWithReason,
  );
}

const readPairing = ({ pairedKasirId, pairedViewId }: JsonRecord) => ({
  pairedKasirId: readText(pairedKasirId),
  pairedViewId: readText(pairedViewId),
});

/**
 * Checks a terminal's PIN in the backend, without binding the device. `valid` is false if the PIN
 * is wrong, or if the terminal is locked after too many wrong ones.
 */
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
    // A refusal for any other reason says nothing about the PIN, so it stays a failure. The status
    // 423 means that the terminal is locked after wrong PINs.
    ({ status, code }) => (status === 423 || isPinErrorCode(code) ? { valid: false } : undefined),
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
    failureWithReason,
  );
}

/**
 * Gives up a terminal in the backend. Nothing happens if another device holds the terminal by then.
 */
export function releaseTerminal(
  terminalId: string,
  deviceId: string,
): Promise<TerminalApiResult<{ released: true }>> {
  const path = fillPath(ApiPath.terminalRelease, { id: terminalId });
  return askTerminalApi(path, { body: { deviceId } }, () => ({ released: true }));
}

/**
 * The content of a QR code that the terminal shows. Another device can sign in at the terminal with
 * it, once.
 */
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
    failureWithReason,
  );
}

type QrTerminal = {
  terminalId: string;
  terminalCode: string;
  merchantId: number;
  pinVersion: number;
};

/** Redeems the code of a `TerminalQrTicket` on the device that has scanned it. */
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
    failureWithReason,
  );
}
