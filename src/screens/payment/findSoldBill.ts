import { appAlert } from "../../base/alerts";
import { tr } from "../../base/i18n/lookup";
import { rp } from "../../base/money/format";
import { findStoredBill } from "../../shop/payment/storedBill";
import { sumOfBack, wayBackLabel } from "../../shop/voids/waysBack";

/**
 * As `findStoredBill`. Money that goes back with it is named here, since it has left the sale, whether or not the
 * screen that has asked is still open.
 */
export const findSoldBill: typeof findStoredBill = async (...asked) => {
  const stored = await findStoredBill(...asked);
  const { back = [] } = stored;
  const sum = sumOfBack(back);
  if (sum > 0) {
    const ways = back.map((way) => `${wayBackLabel(way, tr)}: ${rp(way.amount)}`);
    appAlert(`${tr("cx_back")}: ${rp(sum)}`, ways.join("\n"));
  }
  return stored;
};
