/*
 * Shows one printer station as a card and turns its buttons into list changes, test prints and
 * drawer openings. Edits go through `change`, which takes a function from the newest list to the
 * next one and, if rows must reach the database, a second function that picks them. Testing and
 * opening the drawer first save the typed address, then derive a target from it, and report the
 * outcome through `onStatus`.
 */
import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import type { BoundTerminal } from "../../session/binding";
import { cutsPaper } from "../../shop/printing/autocut";
import { type PrinterStation, stationTarget } from "../../shop/printing/station";
import { setPrimaryStation } from "../../shop/printing/stationChanges";
import { deleteStationRow } from "../../shop/printing/stations";
import {
  buildTestDocument,
  createTestPreview,
  sendTestPrint,
  type TestPreview,
} from "../../shop/printing/testPrint";
import { openCashDrawer } from "../../shop/printing/transport";
import { AppButton, type AppButtonProps } from "../../ui/Button";
import { Printer } from "../../ui/icons";
import { Panel } from "../../ui/Panel";
import { useIsWide } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useLang } from "../../ui/useLang";
import type { StatusMessage } from "./LastActionResult";
import { StationFields } from "./StationFields";
import { StationHead } from "./StationHead";
import { usePrinterAddress } from "./usePrinterAddress";
import type { ChangeStations } from "./usePrinterStations";

type StationCardProps = {
  station: PrinterStation;
  /** The terminal to which this device was bound when the screen opened. */
  terminal: BoundTerminal;
  /** True for the first station that isn't marked as connected. Its test button is highlighted. */
  isNext: boolean;
  /**
   * True hides the button that makes this station the primary one.
   */
  isOnlyPrimary: boolean;
  /** True if there is no other station. The last station can't be removed. */
  isLast: boolean;
  change: ChangeStations;
  onStatus: (status: StatusMessage) => void;
  /**
   * Gets null when a test finds no target to print to.
   */
  onPreview: (preview: TestPreview | null) => void;
};

export function StationCard(props: StationCardProps) {
  const { station, terminal, isNext, isOnlyPrimary, isLast, change, onStatus, onPreview } = props;
  const { t } = useLang();
  const wide = useIsWide();
  // Two separate flags, so that a running test disables only the test button, and an opening
  // drawer only its own.
  const [isTesting, runTest] = useBusy();
  const [isOpening, runDrawer] = useBusy();

  const isThisStation = ({ id }: PrinterStation) => id === station.id;
  // Merges the fields into this station and leaves the others as they are. The rows for the
  // database are picked from the changed list, so they already hold the new fields. With
  // `isWritten` false nothing is picked, and the change stays in the list and its saved copy.
  const changeStation = (fields: Partial<PrinterStation>, isWritten = true) =>
    change(
      (list) => list.map((each) => (isThisStation(each) ? { ...each, ...fields } : each)),
      (list) => (isWritten ? list.filter(isThisStation) : []),
    );
  // The input in `StationFields` and the buttons here share this draft. That is how a button can
  // save text that is still being typed.
  const address = usePrinterAddress(station.address, (text) => changeStation({ address: text }));
  const showStatus = (tone: StatusMessage["tone"], text: string) => onStatus({ tone, text });

  const test = () =>
    runTest(async () => {
      // `save` returns the typed address at once, while the `station` prop holds the former one
      // until the next render. Without this copy, the test would go to the address from before the
      // edit.
      const saved = { ...station, address: address.save() };
      // The answer of `cutsPaper` replaces the station's own `autocut` in this copy, from which
      // the document, the preview and the print are all made.
      const current = { ...saved, autocut: await cutsPaper(station) };
      const target = stationTarget(current);
      if (!target) {
        onPreview(null);
        return showStatus("red", t("printers.noPrinter"));
      }
      const bytes = buildTestDocument(current);
      // Comes before sending, so the preview also appears when the printer is slow or the test
      // fails.
      onPreview(createTestPreview(current, target, bytes));
      const { isSent, message } = await sendTestPrint(current, target, bytes);
      showStatus(isSent ? "green" : "red", message);
      // A sent test marks the station as connected without a write to the database. A failed one
      // leaves the mark as it was.
      if (isSent) changeStation({ connected: true }, false);
    });
  const openDrawer = () =>
    runDrawer(async () => {
      // As in the test, the address is saved first, so the target is the one typed last. The
      // outcome doesn't touch the `connected` mark.
      const target = stationTarget({ ...station, address: address.save() });
      if (!target) return showStatus("red", t("printers.noPrinter"));
      const isOpen = await openCashDrawer(target);
      const message = t(isOpen ? "printers.drawerOk" : "printers.drawerFail");
      showStatus(isOpen ? "green" : "red", fillPlaceholders(message, { x: station.name }));
    });
  // Ties the station to this device's terminal. An empty terminal code changes nothing and gives
  // an amber notice. An empty branch id is stored as undefined, the same value that unbinding
  // sets.
  const bind = () => {
    const terminalCode = terminal.terminalCode.toUpperCase();
    if (!terminalCode) return showStatus("amber", t("printers_bind_first"));
    changeStation({ terminalCode, branchId: terminal.branchId || undefined });
    showStatus("green", fillPlaceholders(t("printers_bound"), { term: terminalCode }));
  };
  // Picks no rows for `change` to write, because the station is no longer in the list. Its
  // database row is deleted by a call of its own, which isn't awaited.
  const remove = () => {
    change((list) => list.filter((each) => !isThisStation(each)));
    void deleteStationRow(station.id);
  };

  // `more` is spread last and so replaces any default. A caller that passes `style` must repeat
  // the height and width, as the "Remove" button does.
  const renderButton = (title: string, onPress: () => void, more: Partial<AppButtonProps> = {}) => (
    <AppButton
      size="md"
      variant="secondary"
      fullWidth={false}
      title={title}
      onPress={onPress}
      style={[styles.button, !wide && styles.half]}
      {...more}
    />
  );
  return (
    <View role="group" aria-label={station.name}>
      <Panel style={!wide && styles.narrow}>
        <StationHead station={station} />
        <StationFields station={station} address={address} onChange={changeStation} />
        <View style={styles.buttons}>
          {renderButton(isTesting ? "..." : t("printers.testPrint"), test, {
            variant: isNext ? "primary" : "navy",
            icon: Printer,
            disabled: isTesting,
          })}
          {renderButton(t("printers.openDrawer"), openDrawer, { disabled: isOpening })}
          {station.terminalCode
            ? renderButton(t("printers_unbind"), () =>
                changeStation({ terminalCode: undefined, branchId: undefined }),
              )
            : renderButton(t("printers_use_here"), bind)}
          {renderButton(t(station.connected ? "printers.disconnect" : "printers.connect"), () =>
            changeStation({ connected: !station.connected }),
          )}
          {isOnlyPrimary
            ? null
            : renderButton(t("printers.setPrimary"), () =>
                change(
                  (list) => setPrimaryStation(list, station.id),
                  (list) => list,
                ),
              )}
          {/* Fills the row, so that "Remove" is at the right. */}
          {!wide && isOnlyPrimary ? <View style={styles.half} /> : null}
          {renderButton(t("printers.remove"), remove, {
            variant: "danger",
            disabled: isLast,
            style: [styles.button, wide ? styles.apart : styles.half],
          })}
        </View>
      </Panel>
    </View>
  );
}

/**
 * Two buttons with a basis of 45% share a row and grow to fill it; a third would need 135% and
 * wraps. On a narrow screen the six buttons make three pairs, and the empty view takes the place
 * of the primary button when that is hidden.
 */
const styles = StyleSheet.create({
  narrow: { padding: 12 },
  buttons: { flexDirection: "row", flexWrap: "wrap", gap: 8 },
  button: { height: 48 },
  half: { flexGrow: 1, flexBasis: "45%" },
  apart: { marginLeft: "auto" },
});
