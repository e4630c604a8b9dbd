import { type AppliedVoucher, isOngkirVoucher } from "../vouchers/appliedVoucher";
import {
  mapAppModeToKrOrderType,
  mapSaleItemsToPreviewItems,
  validatePosVoucherPreview,
} from "../vouchers/voucherPreview";
import { validateVoucherCode } from "../vouchers/voucherRoutes";
import { orderOngkirCut, type PayBill } from "./payBill";

type PayVoucherCheck = { ok: true; voucher: AppliedVoucher } | { ok: false; minSpend: number };

type CheckedVoucher = AppliedVoucher & { minSpend?: number };

/**
 * Checks a voucher that a guest presents at the payment. First asks the backend how much the
 * voucher takes off. If the backend gives no usable answer, or doesn't know the code,
 * `validateVoucherCode` decides. Never rejects.
 */
export async function checkPayVoucher(code: string, bill: PayBill): Promise<PayVoucherCheck> {
  try {
    const preview = await fetchPreview(code, bill);
    if (preview?.ok) return limitToBill({ code, amount: preview.amount }, bill);
    if (preview && !preview.offline && preview.error && preview.error !== "VOUCHER_NOT_FOUND") {
      return { ok: false, minSpend: preview.minSpend };
    }
    const check = await validateVoucherCode(code, bill.total);
    const { ok, amount, minSpend, kind, rate, maxAmount } = check;
    if (!ok || bill.total < minSpend) return { ok: false, minSpend };
    return limitToBill(
      { code, amount, minSpend, kind, ...(rate && { rate }), ...(maxAmount && { maxAmount }) },
      bill,
    );
  } catch {
    return { ok: false, minSpend: 0 };
  }
}

async function fetchPreview(code: string, { items, mode }: PayBill) {
  const lines = mapSaleItemsToPreviewItems(items);
  const subtotal = lines?.reduce((sum, line) => sum + line.subtotal, 0) ?? 0;
  if (subtotal <= 0) return null;
  return validatePosVoucherPreview(code, subtotal, lines, mapAppModeToKrOrderType(mode));
}

/**
 * Limits a voucher's amount to the delivery fee or to the bill's total. Refuses the voucher if it
 * takes nothing off.
 */
function limitToBill({ minSpend = 0, ...voucher }: CheckedVoucher, bill: PayBill): PayVoucherCheck {
  const isForDelivery = isOngkirVoucher(voucher);
  const limit = isForDelivery
    ? Math.max(0, bill.delivery.ongkir - orderOngkirCut(bill))
    : bill.total;
  const amount = Math.min(voucher.amount, limit);
  if (amount <= 0) return { ok: false, minSpend };
  const { kind, rate, ...rest } = voucher;
  return {
    ok: true,
    voucher: isForDelivery
      ? { ...rest, amount, kind: "Ongkir" }
      : { ...rest, amount, ...(kind && { kind }), ...(rate && { rate }) },
  };
}
