/**
 * Loads the merchant's settings for this terminal, as they were last pulled. Each call reads the
 * store again. Settings that aren't stored have default values.
 */

import { readRecord, readText } from "../../base/reading";
import { getJSON } from "../../base/store";
import * as keys from "./keys";
import { type PaymentMethodFlags, parsePaymentMethods } from "./paymentMethods";
import {
  type PaymentTab,
  type PosFlags,
  type PromoGate,
  parsePosFlags,
  parsePromoGate,
  readSwitch,
} from "./posBehavior";
import {
  type DeliveryFeeSchedule,
  readDeliveryFee,
  readRoundingStep,
  readWorkforceGates,
  type WorkforceGates,
} from "./posConfig";
import { type PrintDestination, readPrintDestinations } from "./printDestinations";

const loadRecord = async (key: string) => readRecord(await getJSON<unknown>(key));

export async function getPosFlags(): Promise<PosFlags> {
  return parsePosFlags(await loadRecord(keys.POS_FLAGS_KEY));
}

export async function getPosPayImmediately(): Promise<boolean> {
  return (await getPosFlags()).payImmediately;
}

export async function getRequireTableNumberForDineIn(): Promise<boolean> {
  return (await getPosFlags()).requireTable;
}

export async function getPosCustomItemsEnabled(): Promise<boolean> {
  return (await getPosFlags()).customItems;
}

export async function getPosEditOrderEnabled(): Promise<boolean> {
  return (await getPosFlags()).editOrder;
}

/** Whether staff may search for members in the backend. */
export async function getMemberLookupEnabled(): Promise<boolean> {
  const { enabled } = await loadRecord(keys.MEMBER_LOOKUP_KEY);
  return readText(enabled).trim().toLowerCase() !== "false";
}

export async function getDeliveryFeeSchedule(): Promise<DeliveryFeeSchedule> {
  return readDeliveryFee(await loadRecord(keys.DELIVERY_FEE_KEY));
}

/** The rounding step that the backend has set for this terminal; null if it has set none. */
export async function getServerRoundStep(): Promise<number | null> {
  return readRoundingStep((await loadRecord(keys.ROUNDING_STEP_KEY)).step);
}

export async function getWorkforceGates(): Promise<WorkforceGates> {
  return readWorkforceGates(await loadRecord(keys.WORKFORCE_KEY));
}

export async function getPrintDestinations(): Promise<PrintDestination[]> {
  return readPrintDestinations((await loadRecord(keys.PRINT_DESTINATIONS_KEY)).destinations);
}

export async function isPayTabEnabled(tab: PaymentTab): Promise<boolean> {
  return readSwitch((await loadRecord(keys.PAYMENT_TABS_KEY))[tab], true);
}

export async function getPosPromoGate(): Promise<PromoGate> {
  return parsePromoGate(await loadRecord(keys.PROMO_KEY));
}

/** Whether the receipt is printed automatically when a sale is paid. */
export async function getAutoPrintEnabled(): Promise<boolean> {
  return readSwitch((await loadRecord(keys.AUTO_PRINT_KEY)).enabled, false);
}

/** Whether a payment needs a photo as its proof. */
export async function getRequirePaymentProof(): Promise<boolean> {
  const { required } = await loadRecord(keys.REQUIRE_PROOF_KEY);
  return readText(required).trim().toLowerCase() === "true";
}

export async function getPaymentMethods(): Promise<PaymentMethodFlags> {
  return parsePaymentMethods(await loadRecord(keys.PAYMENT_METHODS_KEY));
}
