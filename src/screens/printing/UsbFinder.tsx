/*
 * Searches for USB printers on request and lists them for use by a station. The found devices are
 * held by the parent, through `devices` and `setDevices`; only the busy flag lives here. Choosing
 * a device hands its station fields and a finished message to `onUse`.
 */
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { UsbDevice } from "../../platform/printer.types";
import { listUsbDevices } from "../../shop/printing/nativePrinter";
import { AppButton } from "../../ui/Button";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import type { PrinterFinderProps } from "./BluetoothFinder";
import { FoundPrinterRow } from "./FoundPrinterRow";
import { PrinterSection } from "./PrinterSection";

export function UsbFinder({ devices, setDevices, onStatus, onUse }: PrinterFinderProps<UsbDevice>) {
  const { t } = useLang();
  const [isSearching, run] = useBusy();

  const find = () =>
    run(async () => {
      // Each finished search replaces the whole list, so an empty result also removes the devices
      // found earlier.
      const found = await listUsbDevices();
      setDevices(found);
      onStatus(
        found.length > 0
          ? { tone: "green", text: fillPlaceholders(t("printers.usbFound"), { n: found.length }) }
          : { tone: "amber", text: t("printers.usbNone") },
      );
    });

  return (
    <PrinterSection title={t("printers.usbTitle")} detail={t("printers.usbSub")}>
      {devices.map(({ name, vendorId, productId }, index) => {
        // Vendor first, then product: ids 10 and 20 give "10/20". Two printers of one model
        // therefore share an address.
        const address = `${vendorId}/${productId}`;
        const message = fillPlaceholders(t("printers.usbApplied"), { x: name });
        return (
          <FoundPrinterRow
            // biome-ignore lint/suspicious/noArrayIndexKey: two of one make have the same ids
            key={index}
            name={name}
            detail={address}
            action={{
              title: t("printers.useDevice"),
              // Passes the connection along with the address, so that the parent can set both in
              // one change.
              onPress: () => onUse({ conn: "Star", address }, message),
            }}
          />
        );
      })}
      <AppButton
        size="md"
        variant="secondary"
        disabled={isSearching}
        title={t(isSearching ? "printers.scanning" : "printers.usbScan")}
        onPress={find}
        style={{ height: 48 }}
      />
    </PrinterSection>
  );
}
