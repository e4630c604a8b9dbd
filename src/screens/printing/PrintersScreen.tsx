import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { UsbDevice } from "../../platform/printer.types";
import { getTerminal } from "../../session/binding";
import { formatLanAddress } from "../../shop/printing/lanTest";
import { addStation, setAddressOfPrimaryStation } from "../../shop/printing/stationChanges";
import type { TestPreview } from "../../shop/printing/testPrint";
import { AppText } from "../../ui/AppText";
import { AppButton } from "../../ui/Button";
import { EmptyState } from "../../ui/EmptyState";
import { Foot } from "../../ui/Foot";
import { Plus, Printer } from "../../ui/icons";
import { Screen } from "../../ui/Screen";
import { ScreenWithSideColumn, ScrollColumn } from "../../ui/ScreenWithSideColumn";
import { colors, useHasSideColumn, useIsWide } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { goBack } from "../navigation";
import { AddStationForm, type StationForm } from "./AddStationForm";
import { type BluetoothDevice, BluetoothFinder, type PrinterFinderProps } from "./BluetoothFinder";
import { DEFAULT_LAN_ADDRESS, LanPrinterTest } from "./LanPrinterTest";
import { LastActionResult, type StatusMessage } from "./LastActionResult";
import { PrinterInfo } from "./PrinterInfo";
import { StationCard } from "./StationCard";
import { TestPrintPreview } from "./TestPrintPreview";
import { UsbFinder } from "./UsbFinder";
import { usePrinterStations } from "./usePrinterStations";

const NEW_STATION: StationForm = { name: "", role: "Dapur", conn: "Bluetooth" };

/** Sets up this device's printer stations, and finds printers for them. */
export function PrintersScreen() {
  const { t } = useLang();
  const wide = useIsWide();
  const hasSideColumn = useHasSideColumn();
  const [terminal] = useState(getTerminal);
  const [stations, change] = usePrinterStations();
  const [status, setStatus] = useState<StatusMessage | null>(null);
  const [preview, setPreview] = useState<TestPreview | null>(null);
  const [form, setForm] = useState(NEW_STATION);
  const [lan, setLan] = useState(DEFAULT_LAN_ADDRESS);
  const [bluetooth, setBluetooth] = useState<readonly BluetoothDevice[]>([]);
  const [usb, setUsb] = useState<readonly UsbDevice[]>([]);

  const isEmpty = stations?.length === 0;
  const primaries = stations?.filter(({ isDefault }) => isDefault) ?? [];
  const nextStation = stations?.find(({ connected }) => !connected);
  const canAdd = stations !== null && form.name.trim() !== "";

  const address = form.conn === "LAN" ? formatLanAddress(lan) : "";
  const add = () => {
    if (!canAdd) return;
    change(
      (list) => addStation(list, { ...form, address }),
      (list) => list.slice(-1),
    );
    setForm({ ...form, name: "" });
  };
  const assignPrinter: PrinterFinderProps<unknown>["onUse"] = (printer, message) => {
    if (isEmpty) return setStatus({ tone: "amber", text: t("printers.noPrinterSub") });
    change(
      (list) => setAddressOfPrimaryStation(list, printer),
      (list) => list.filter(({ isDefault }) => isDefault).slice(0, 1),
    );
    setStatus({ tone: "green", text: message });
  };

  const addButton = (
    <AppButton
      size={isEmpty ? "xl" : "md"}
      variant={isEmpty ? "primary" : "navy"}
      icon={Plus}
      isOnNavy={isEmpty && !wide}
      disabled={!canAdd}
      title={t("printers.addStation")}
      onPress={add}
    />
  );
  const isAddedBelow = isEmpty && !wide;
  const terminalCode = terminal.terminalCode.toUpperCase();
  const branch = terminal.branchId;
  const heading = (
    <View style={styles.heading}>
      <AppText accessibilityRole="header" weight="bold" size={15}>
        {t("printers.stations")}
      </AppText>
      <AppText size={13} color={colors.muted}>
        {terminalCode
          ? fillPlaceholders(t("printers_term_is"), { t: terminalCode })
          : t("printers_term_unclaimed")}
        {"   "}
        {branch
          ? fillPlaceholders(t("printers_branch_is"), { b: branch })
          : t("printers_claim_first")}
      </AppText>
    </View>
  );
  const stationList = stations && (
    <>
      {isEmpty ? (
        <EmptyState
          icon={Printer}
          title={t("printers.noPrinter")}
          text={t("printers.noPrinterSub")}
        />
      ) : null}
      {stations.map((station) => (
        <StationCard
          key={station.id}
          station={station}
          terminal={terminal}
          isNext={station === nextStation}
          isOnlyPrimary={station.isDefault && primaries.length === 1}
          isLast={stations.length === 1}
          change={change}
          onStatus={setStatus}
          onPreview={setPreview}
        />
      ))}
      <AddStationForm
        form={form}
        address={address}
        onChange={setForm}
        onAdd={add}
        button={isAddedBelow ? null : addButton}
      />
    </>
  );
  const finders = (
    <>
      {preview ? <TestPrintPreview preview={preview} /> : null}
      <LanPrinterTest lan={lan} onChange={setLan} />
      <BluetoothFinder
        devices={bluetooth}
        setDevices={setBluetooth}
        onStatus={setStatus}
        onUse={assignPrinter}
      />
      <UsbFinder devices={usb} setDevices={setUsb} onStatus={setStatus} onUse={assignPrinter} />
      <PrinterInfo />
    </>
  );

  return (
    <Screen title={t("printers.title")} sub={t("printers.sub")} onBack={goBack}>
      <ScreenWithSideColumn paper={finders} foot={isAddedBelow ? <Foot>{addButton}</Foot> : null}>
        <View style={styles.stations}>
          <ScrollColumn style={styles.top}>
            {heading}
            {/* The stations, the form and the finders appear together. Otherwise the form and the
                finders would move down when the stations are loaded. */}
            {stationList}
            {stations && !hasSideColumn ? finders : null}
          </ScrollColumn>
          <LastActionResult status={status} />
        </View>
      </ScreenWithSideColumn>
    </Screen>
  );
}

const styles = StyleSheet.create({
  stations: { flex: 1 },
  // Only as high as its content, so that the form is right below the text that there is no printer.
  top: { flexGrow: 0, paddingBottom: 16 },
  heading: {
    flexDirection: "row",
    flexWrap: "wrap",
    justifyContent: "space-between",
    columnGap: 12,
  },
});
