import { appAlert } from "../../base/alerts";
import { tr } from "../../base/i18n/lookup";
import { copyText, openShareSheet } from "../../platform/share";

/**
 * Opens the device's share menu for a text. If there is none, copies the text, or else shows it.
 * Never rejects.
 */
export async function shareReceipt(text: string): Promise<void> {
  try {
    if (openShareSheet) {
      await openShareSheet(text, "Struk Tamboru Order App");
    } else if (copyText) {
      await copyText(text);
      appAlert(tr("prn_copied_title"), tr("prn_copied_body"));
    } else {
      appAlert(tr("prn_share_title"), text);
    }
  } catch {
    // Usually the user has cancelled.
  }
}
