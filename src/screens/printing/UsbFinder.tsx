import { fill } from "../../base/i18n/fill";
import type { UsbDevice } from "../../platform/printer.types";
import { listUsbDevices } from "../../shop/printing/nativePrinter";
import { AppButton } from "../../ui/Button";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import type { FinderProps } from "./BluetoothFinder";
import { DeviceRow } from "./DeviceRow";
import { FinderSection } from "./FinderSection";

export function UsbFinder({ devices, setDevices, onStatus, onUse }: FinderProps<UsbDevice>) {
  const { t } = useLang();
  const [isSearching, run] = useBusy();

  const find = () =>
    run(async () => {
      const found = await listUsbDevices();
      setDevices(found);
      onStatus(
        found.length > 0
          ? { tone: "green", text: fill(t("printers.usbFound"), { n: found.length }) }
          : { tone: "amber", text: t("printers.usbNone") },
      );
    });

  return (
    <FinderSection title={t("printers.usbTitle")} detail={t("printers.usbSub")}>
      {devices.map(({ name, vendorId, productId }, index) => {
        const address = `${vendorId}/${productId}`;
        const message = fill(t("printers.usbApplied"), { x: name });
        return (
          <DeviceRow
            // biome-ignore lint/suspicious/noArrayIndexKey: two of one make have the same ids
            key={index}
            name={name}
            detail={address}
            action={{
              title: t("printers.useDevice"),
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
    </FinderSection>
  );
}
