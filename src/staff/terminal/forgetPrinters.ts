import { removeItem } from "../../base/store";

/** A device that changes its terminal leaves the printers behind. */
export function forgetPrinters(): void {
  void removeItem("tamboru.printer.stations");
}
