import { appAlert } from "../../base/alerts";
import { tr } from "../../base/i18n/lookup";
import { copyText, shareText } from "../../platform/share";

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
  } catch {
    // Whoever thinks better of it shares nothing.
  }
}
