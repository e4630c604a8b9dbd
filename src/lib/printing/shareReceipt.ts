import { copyText, shareText } from "../../platform/share";
import { appAlert } from "../alerts";
import { tr } from "../i18n/lookup";

/** Hands a text on in the best way that the device has. Never fails. */
export async function shareReceipt(text: string): Promise<void> {
  try {
    if (shareText) {
      await shareText(text, "Struk Tamboru Order App");
    } else if (copyText) {
      await copyText(text);
      appAlert(tr("prn_copied_title"), tr("prn_copied_body"));
    } else {
      appAlert(tr("prn_share_title"), text);
    }
  } catch {}
}
