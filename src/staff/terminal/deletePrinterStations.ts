import { removeItem } from "../../base/store";

/** Deletes the device's stored list of printers. They belong to its former terminal. */
export function deletePrinterStations(): void {
  void removeItem("tamboru.printer.stations");
}
