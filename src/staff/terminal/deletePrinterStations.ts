import { removeItem } from "../../base/store";

/**
 * Deletes which printers this device uses. Call it when the device changes its terminal, because
 * printers stay at their place.
 */
export function deletePrinterStations(): void {
  void removeItem("tamboru.printer.stations");
}
