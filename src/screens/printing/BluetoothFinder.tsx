/*
 * Searches for Bluetooth printers, either the bonded ones or those found over BLE, and lists them
 * with one action each. A search adds its results to the list that the screen owns and reports the
 * outcome through onStatus. The action of a row depends on its kind: a BLE printer is handed to
 * the screen for use, and another one has its paired flag switched. Only the running search is
 * state of this component.
 */
import { type Dispatch, type SetStateAction, useState } from "react";
import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { FoundPrinter } from "../../platform/printer.types";
import { listBlePrinters, listBondedBtPrinters } from "../../shop/printing/nativePrinter";
import type { PrinterStation } from "../../shop/printing/station";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { FoundPrinterRow } from "./FoundPrinterRow";
import type { StatusMessage } from "./LastActionResult";
import { PrinterSection } from "./PrinterSection";

export type PrinterFinderProps<Device> = {
  /**
   * The printers found so far. The screen keeps them, because a rotation of the tablet mounts the
   * finder anew.
   */
  devices: readonly Device[];
  /**
   * Takes an update function too, which the finder needs because a search adds its results after a
   * wait.
   */
  setDevices: Dispatch<SetStateAction<readonly Device[]>>;
  onStatus: (status: StatusMessage) => void;
  /**
   * Called when the user chooses a printer. Assigns it to the primary station and shows `message`.
   * If there are no stations, only says so.
   */
  onUse: (printer: Pick<PrinterStation, "conn" | "address">, message: string) => void;
};

/** A Bluetooth printer that was found. The address (`mac`) of a BLE printer begins with "BLE:". */
export type BluetoothDevice = FoundPrinter & { isBle: boolean; isPaired: boolean };

export function BluetoothFinder(props: PrinterFinderProps<BluetoothDevice>) {
  const { devices, setDevices, onStatus, onUse } = props;
  const { t } = useLang();
  // The search that is running, or null. While it is set, both buttons are disabled, so two
  // searches can't overlap, and the button of that search shows that it is scanning.
  const [search, setSearch] = useState<"bonded" | "ble" | null>(null);

  const find = async (kind: "bonded" | "ble") => {
    setSearch(kind);
    const isBle = kind === "ble";
    const found = await (isBle ? listBlePrinters() : listBondedBtPrinters());
    setSearch(null);
    // An empty result only reports this and leaves the printers of earlier searches in the list.
    if (found.length === 0) {
      return onStatus({ tone: "amber", text: t(isBle ? "printers.bleNone" : "printers.btNone") });
    }
    // Works on the list as it is after the wait, not as it was when the search began. BLE
    // addresses get their prefix before the comparison, so a repeated search adds no second row,
    // while a printer found by both searches appears once for each kind. The addresses also serve
    // as the keys of the rows.
    setDevices((current) => [
      ...current,
      ...found
        .map(({ name, mac }) => ({ name, mac: isBle ? `BLE:${mac}` : mac, isBle, isPaired: true }))
        .filter(({ mac }) => current.every((device) => device.mac !== mac)),
    ]);
    // Counts what this search found, not what was added: with three printers found and two of them
    // already listed, the message says 3 and one row is new.
    const text = t(isBle ? "printers.bleFound" : "printers.btFound");
    onStatus({ tone: "green", text: fillPlaceholders(text, { n: found.length }) });
  };
  const togglePairing = (mac: string) => {
    setDevices((current) =>
      current.map((each) => (each.mac === mac ? { ...each, isPaired: !each.isPaired } : each)),
    );
    onStatus({ tone: "amber", text: t("printers.btSub") });
  };
  const actionOf = ({ name, mac, isBle, isPaired }: BluetoothDevice) =>
    isBle
      ? {
          title: t("printers.useDevice"),
          // The address is passed on with its "BLE:" prefix, so that a station's address still
          // tells the two kinds of Bluetooth apart.
          onPress: () =>
            onUse(
              { conn: "Bluetooth", address: mac },
              fillPlaceholders(t("printers.bleApplied"), { x: name }),
            ),
        }
      : {
          title: t(isPaired ? "printers.forget" : "printers.pair"),
          onPress: () => togglePairing(mac),
        };

  // "as const" keeps the literal types, without which the spread size and variant would be plain
  // strings.
  const buttonProps = { size: "md", variant: "secondary", fullWidth: false } as const;
  return (
    <PrinterSection title={t("printers.btTitle")} detail={t("printers.btSub")}>
      {devices.length === 0 ? (
        <AppText size={13} color={colors.muted} style={styles.hint}>
          {t("printers.btNone")}
        </AppText>
      ) : null}
      {devices.map((device) => (
        <FoundPrinterRow
          key={device.mac}
          name={device.name}
          detail={`${device.mac} - ${t(device.isPaired ? "printers.paired" : "printers.notPaired")}`}
          action={actionOf(device)}
        />
      ))}
      <View style={styles.buttons}>
        <AppButton
          {...buttonProps}
          disabled={search !== null}
          title={t(search === "bonded" ? "printers.scanning" : "printers.scanBt")}
          onPress={() => find("bonded")}
          style={styles.button}
        />
        <AppButton
          {...buttonProps}
          disabled={search !== null}
          title={t(search === "ble" ? "printers.scanningBle" : "printers.scanBle")}
          onPress={() => find("ble")}
          style={styles.button}
        />
      </View>
    </PrinterSection>
  );
}

const styles = StyleSheet.create({
  hint: { lineHeight: 18 },
  buttons: { flexDirection: "row", gap: 8 },
  button: { flex: 1, height: 48 },
});
