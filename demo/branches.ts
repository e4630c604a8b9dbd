import type { TerminalTag } from "../src/session/device/terminalTag";
import type { PinHolder } from "./pins";
import { createPosConfig } from "./posConfig";
import { createPriceSettings } from "./priceSettings";

/** A terminal of a branch. A device needs its PIN to bind to it. */
export type Terminal = PinHolder & {
  id: string;
  code: string;
  name: string;
  tag: TerminalTag;
  /** The id of the device that is bound to this terminal. */
  deviceId?: string;
  /**
   * Whether a shift is open at this terminal; `isCashOpen`: whether a cash session is.
   * `updateShiftFlags` sets both.
   */
  isShiftOpen?: boolean;
  isCashOpen?: boolean;
  /** On a customer display: the id of the till that it is paired with. */
  pairedKasirId?: string;
  /**
   * A one-time token that the app shows as a QR code. Another device sends it to get this
   * terminal's id and code.
   */
  qrTicket?: { token: string; expiresAt: string };
};

export type Branch = {
  id: string;
  name: string;
  currency: "IDR" | "AUD";
  timezone: string;
  posConfig: ReturnType<typeof createPosConfig>;
  priceSettings: ReturnType<typeof createPriceSettings>;
  terminals: Terminal[];
  /** The reasons from which staff choose when they cancel an order. */
  cancelReasons: { id: number; name: string; isActive: boolean }[];
};

export function createBranches(): Branch[] {
  return [
    {
      id: "B001",
      name: "Kopi Lembayung Kemang",
      currency: "IDR",
      timezone: "Asia/Jakarta",
      posConfig: createPosConfig("IDR", { posPayImmediately: true }),
      priceSettings: createPriceSettings("IDR"),
      cancelReasons: createCancelReasons([
        "Salah pesan",
        "Stok habis",
        "Terlalu lama",
        "Makanan tidak sesuai",
        "Uji coba",
      ]),
      terminals: [
        { id: "11", code: "KMGKSR1", name: "Kasir Depan", tag: "kasir", pin: "246810" },
        { id: "12", code: "KMGDPR1", name: "Dapur", tag: "dapur", pin: "246811" },
        {
          id: "13",
          code: "KMGVIEW1",
          name: "Layar Pelanggan",
          tag: "view_pelanggan",
          pin: "246812",
          pairedKasirId: "11",
        },
        { id: "14", code: "KMGANT1", name: "Layar Antrean", tag: "view_queue", pin: "246813" },
        { id: "15", code: "KMGBAR1", name: "Bar Kopi", tag: "full_access", pin: "246814" },
      ],
    },
    {
      id: "B004",
      name: "Kopi Lembayung Fremantle",
      currency: "AUD",
      timezone: "Australia/Perth",
      posConfig: createPosConfig("AUD"),
      priceSettings: createPriceSettings("AUD"),
      cancelReasons: createCancelReasons([
        "Wrong order",
        "Out of stock",
        "Waited too long",
        "Not as described",
        "Training",
      ]),
      terminals: [
        { id: "41", code: "FRECTR1", name: "Front Counter", tag: "kasir", pin: "135790" },
        { id: "42", code: "FREKIT1", name: "Kitchen", tag: "dapur", pin: "135791" },
        {
          id: "43",
          code: "FREVIEW1",
          name: "Customer Display",
          tag: "view_pelanggan",
          pin: "135792",
          pairedKasirId: "41",
        },
        { id: "44", code: "FREQUE1", name: "Pickup Screen", tag: "view_queue", pin: "135793" },
        { id: "45", code: "FREBAR1", name: "Coffee Bar", tag: "full_access", pin: "135794" },
      ],
    },
  ];
}

/** Makes cancel reasons. The last one is inactive, as an example. */
function createCancelReasons(names: string[]): Branch["cancelReasons"] {
  return names.map((name, index) => ({
    id: index + 1,
    name,
    isActive: index < names.length - 1,
  }));
}

/** Chooses the text in the branch's language. */
export function inBranchLanguage(
  { currency }: Branch,
  indonesian: string,
  english: string,
): string {
  return currency === "AUD" ? english : indonesian;
}
