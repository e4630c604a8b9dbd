/*
 * Displays the backend's print destinations, if there are any, and below them the state of native
 * printing on this device. Nothing can be changed here, and the two sections don't depend on each
 * other.
 */
import { NATIVE_PREF_KEYS } from "../../session/device/nativePrefKeys";
import { getPrintDestinations } from "../../shop/posConfig/posSettings";
import type { PrintDestination } from "../../shop/posConfig/printDestinations";
import { hasNativePrinter } from "../../shop/printing/nativePrinter";
import { AppText } from "../../ui/AppText";
import { joinTexts } from "../../ui/joinTexts";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { useRequest } from "../../ui/useRequest";
import { PrinterSection } from "./PrinterSection";

/**
 * A failed request counts as an empty list, so the section is simply left out. Defined outside the
 * component, the function stays the same one on each render.
 */
const loadDestinations = () => getPrintDestinations().catch((): PrintDestination[] => []);

/**
 * For information only: the print destinations that the backend has, and whether this device can
 * print.
 */
export function PrinterInfo() {
  const { t } = useLang();
  // Has no list until the request has answered, hence the optional access below: loading, failure
  // and an empty list look alike.
  const [destinations] = useRequest(loadDestinations);
  // Found out once for the device, so the Bluetooth row and the USB row show the same state.
  const state = t(hasNativePrinter() ? "printers.connected" : "printers.disconnected");
  return (
    <>
      {destinations?.length ? (
        <PrinterSection title={t("printers.serverTitle")}>
          {destinations.map(({ id, name, role, copies, templateType }) => (
            <AppText key={id}>
              {joinTexts([name || `#${id}`, role || "-", `×${copies}`, templateType])}
            </AppText>
          ))}
          <AppText size={12} color={colors.muted}>
            {t("printers.serverHint")}
          </AppText>
        </PrinterSection>
      ) : null}
      <PrinterSection title="native">
        {[NATIVE_PREF_KEYS.bluetoothPrinter, NATIVE_PREF_KEYS.usbPrinter].map((name) => (
          <AppText key={name}>{`${name} - ${state}`}</AppText>
        ))}
      </PrinterSection>
    </>
  );
}
