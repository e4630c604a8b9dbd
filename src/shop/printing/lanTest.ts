import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { tr } from "../../base/i18n/lookup";
import { readNumber } from "../../base/reading";
import { joinBytes } from "./bytes";
import { RESET_PRINTER } from "./commands";
import { type PrintTarget, printBytes } from "./transport";

/** The address of a network printer as the user types it. */
export type LanAddress = { host: string; port: string };

export const formatLanAddress = ({ host, port }: LanAddress) => `${host.trim()}:${port.trim()}`;

/** Reads a typed address. Returns null if it isn't an IP address with a valid port. */
export function parseLanAddress({ host, port }: LanAddress): PrintTarget | null {
  const number = readNumber(port);
  const isPort = Number.isInteger(number) && number >= 1 && number <= 65_535;
  const isHost = /^\d{1,3}(\.\d{1,3}){3}$/.test(host.trim());
  return isHost && isPort ? { transport: "lan", host: host.trim(), port: number } : null;
}

type LanOutcome = { isReached: boolean; message: string };

/** Tests the connection to a network printer. Nothing is printed. */
export async function testLan(target: PrintTarget): Promise<LanOutcome> {
  const result = await printBytes(target, joinBytes([RESET_PRINTER]));
  if (result.ok) {
    return {
      isReached: true,
      message: fillPlaceholders(tr("printers.lanOk"), { n: result.bytes }),
    };
  }
  const message =
    result.reason === "connect-failed"
      ? fillPlaceholders(tr("printers.lanFail"), { x: result.detail || tr("printers.lanSameWifi") })
      : tr("printers.lanNeedClient");
  return { isReached: false, message };
}
