/**
 * Sends documents to printers over the network, Bluetooth or USB. Each printer gets one document at
 * a time: over USB two would be mixed, and many printers refuse a second connection.
 */

import { readRecord, readText } from "../../base/reading";
import { runInOrder } from "../../base/runInOrder";
import { withTimeout } from "../../base/withTimeout";
import { permissions, printOverNetwork } from "../../platform/printer";
import type { PrinterModule, PrintTarget } from "../../platform/printer.types";
import { toBase64 } from "./bytes";
import { getPrinterModule } from "./nativePrinter";

export type { PrintTarget } from "../../platform/printer.types";

/** `need-dev-client`: this build of the app can't send to that kind of printer. */
export type PrintFailure = "connect-failed" | "need-dev-client" | "send-failed";

export type SendResult =
  { ok: true; bytes: number } | { ok: false; reason: PrintFailure; detail?: string };

const LAN_PORT = 9100;
const LAN_TIMEOUT_MS = 15_000;

/**
 * Whether this build of the app can send to that kind of printer. The printer itself may be off.
 */
export function canSendTo({ transport }: PrintTarget): boolean {
  return transport === "lan" ? printOverNetwork !== null : getPrinterModule() !== null;
}

/** Sends a document to a printer. Never rejects. */
export function printBytes(target: PrintTarget, bytes: Uint8Array): Promise<SendResult> {
  return runWhenPrinterIsFree(target, async () => {
    if (target.transport === "loopback") return addToJournal(bytes);
    if (target.transport === "lan" && target.host) {
      return sendOverNetwork(target.host, target.port || LAN_PORT, bytes);
    }
    const module = getPrinterModule();
    return module
      ? sendOverModule(module, target, bytes)
      : { ok: false, reason: "need-dev-client" };
  });
}

/** Opens the cash drawer that is connected to the printer. Never rejects. */
export function openCashDrawer(target: PrintTarget): Promise<boolean> {
  // Opening the drawer of a USB printer doesn't ask the user. If it forgot a refusal, the next retry
  // of a document would ask.
  if (isBluetooth(target)) forgetRefusal(target);
  return runWhenPrinterIsFree(target, async () => {
    try {
      await requireBluetooth(target);
      return (await getPrinterModule()?.openDrawer?.(JSON.stringify(target))) ?? false;
    } catch {
      return false;
    }
  });
}

/**
 * Returns a key for the printer, made of its address. A USB target without ids has a key of its
 * own, although it may mean the same printer as another target.
 */
export function printerKeyOf(target: PrintTarget): string {
  switch (target.transport) {
    case "lan":
      return `${target.host}:${target.port || LAN_PORT}`;
    case "bt":
    case "ble":
      // A typed address may have small letters.
      return target.address.toUpperCase();
    case "usb":
      return `usb ${target.vendorId ?? 0}/${target.productId ?? 0}`;
    default:
      return target.transport;
  }
}

const ANY_USB_KEY = printerKeyOf({ transport: "usb" });

/** The keys of the USB printers that were used since the app started. */
const usbPrinters = new Set<string>();

/**
 * Runs a task when the printer isn't in use any more. A USB target without ids can mean any USB
 * printer, so the task then waits for all of them.
 */
function runWhenPrinterIsFree<T>(target: PrintTarget, task: () => Promise<T>): Promise<T> {
  const printer = printerKeyOf(target);
  if (target.transport === "usb") usbPrinters.add(printer);
  const printers = printer === ANY_USB_KEY ? [...usbPrinters] : [printer];
  return printers.reduce((next, each) => () => runInOrder(`printer ${each}`, next), task)();
}

async function sendOverNetwork(host: string, port: number, bytes: Uint8Array): Promise<SendResult> {
  if (!printOverNetwork) return { ok: false, reason: "need-dev-client" };
  try {
    await printOverNetwork(host, port, toBase64(bytes), LAN_TIMEOUT_MS);
    return { ok: true, bytes: bytes.length };
  } catch (error) {
    return { ok: false, reason: "connect-failed", detail: messageOf(error) || "tcp error" };
  }
}

async function sendOverModule(
  module: Partial<PrinterModule>,
  target: PrintTarget,
  bytes: Uint8Array,
): Promise<SendResult> {
  try {
    await requireBluetooth(target);
    const sent = await callPrintMethod(module, target, toBase64(bytes));
    return sent === undefined
      ? { ok: false, reason: "send-failed", detail: "transport tak didukung modul" }
      : { ok: true, bytes: sent };
  } catch (error) {
    return { ok: false, reason: "send-failed", detail: messageOf(error) || "kirim gagal" };
  }
}

/**
 * Returns undefined if the module can't send to this kind of printer, or if the target has no
 * address.
 */
async function callPrintMethod(
  module: Partial<PrinterModule>,
  target: PrintTarget,
  data: string,
): Promise<number | undefined> {
  switch (target.transport) {
    case "bt":
      return target.address ? module.printBt?.(target.address, data) : undefined;
    case "ble":
      return target.address ? module.printBle?.(target.address, data) : undefined;
    case "usb":
      return printOverUsb(module, target, data);
    default:
      return undefined;
  }
}

/** The keys of the USB printers that the user doesn't let the app use. */
const refusedUsbPrinters = new Set<string>();

/** Whether the user has refused the permission that all Bluetooth printers need. */
let isBluetoothRefused = false;

const isBluetooth = ({ transport }: PrintTarget) => transport === "bt" || transport === "ble";

/**
 * Lets the app ask again whether it may use a printer that the user has refused. Call it for each
 * new document, but not for the retries of queued ones: these come every 20 seconds.
 */
export function forgetRefusal(target: PrintTarget): void {
  refusedUsbPrinters.delete(printerKeyOf(target));
  if (isBluetooth(target)) isBluetoothRefused = false;
}

/** How long a document waits for the user's answer. The next retry asks again. */
const ANSWER_MS = 60_000;

/**
 * Asks for the permission that a Bluetooth printer needs from Android 12 on. Rejects if the user
 * refuses or doesn't answer, or has refused it before (see `forgetRefusal`).
 */
async function requireBluetooth(target: PrintTarget): Promise<void> {
  if (!isBluetooth(target) || permissions.systemVersion < 31) return;
  // Android asks only one question at a time, and React Native may lose the answer if there is a
  // second one. So the other printers wait for the first answer, but not for ever: the second
  // question can also come from elsewhere in the app.
  await runInOrder("Bluetooth permission", async () => {
    const ask = isBluetoothRefused ? permissions.has : permissions.request;
    // A late answer counts, too. Otherwise the next retry would ask a user who has refused.
    const answer = ask("BLUETOOTH_CONNECT").then((isAllowed) => {
      isBluetoothRefused = !isAllowed;
    });
    await withTimeout(answer, ANSWER_MS);
    if (isBluetoothRefused) throw new Error("Bluetooth permission denied");
  });
}

async function printOverUsb(
  module: Partial<PrinterModule>,
  target: Extract<PrintTarget, { transport: "usb" }>,
  data: string,
): Promise<number | undefined> {
  const { vendorId = 0, productId = 0 } = target;
  const printer = printerKeyOf(target);
  const print = async () => module.printUsb?.(vendorId, productId, data);
  return print().catch(async (error) => {
    if (!/USB_NO_PERMISSION|USB_DENIED|permission/i.test(messageOf(error))) {
      // The printer may be unplugged. When it is plugged in, the app may ask again.
      refusedUsbPrinters.delete(printer);
    } else if (!refusedUsbPrinters.has(printer)) {
      // Only a refusal ends the questions. If the user doesn't answer, the next retry asks again. So
      // this isn't `requestUsbPermission` of `nativePrinter.ts`, which returns false in both cases.
      const ask = async () => module.requestUsbPermission?.(vendorId, productId);
      const isAllowed = await ask().catch(() => undefined);
      if (isAllowed) return print();
      if (isAllowed === false) refusedUsbPrinters.add(printer);
    }
    throw error;
  });
}

const messageOf = (error: unknown) => readText(readRecord(error).message);

type JournalEntry = { at: string; bytes: number[] };

export const LOOPBACK_CAP = 20;
export const LOOPBACK_TARGET: PrintTarget = { transport: "loopback" };

const journal: JournalEntry[] = [];

/**
 * The last documents that were sent to the loopback target since the app started, oldest first.
 * That target prints nothing, and only keeps documents in memory for tests.
 */
export function getLoopbackJournal(): JournalEntry[] {
  return journal.map(({ at, bytes }) => ({ at, bytes: [...bytes] }));
}

export function clearLoopbackJournal(): void {
  journal.length = 0;
}

function addToJournal(bytes: Uint8Array): SendResult {
  journal.push({ at: new Date().toISOString(), bytes: [...bytes] });
  journal.splice(0, journal.length - LOOPBACK_CAP);
  return { ok: true, bytes: bytes.length };
}
