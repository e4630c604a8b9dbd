import { removeItem } from "../../base/store";

/**
 * Deletes the choice of printers that this device uses. Call it when the device becomes another
 * terminal, because the printers don't move with it.
 */
export function deletePrinterStations(): void {
  void removeItem("tamboru.printer.stations");
}
