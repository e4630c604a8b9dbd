import { fireEvent, render, screen, waitFor } from "@testing-library/react-native";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { initDb, queryFirst } from "../../base/db/database";
import { setLang } from "../../base/i18n/language";
import { unitPrinterModule } from "../../platform/printer.unit";
import { setTerminal } from "../../session/binding";
import { loadStoredStations } from "../../shop/printing/stations";
import { PrintersScreen } from "./PrintersScreen";

const press = (name: string) => fireEvent.press(screen.getByRole("button", { name }));

test("the next test print uses a newly typed printer address", async () => {
  await initDb();
  setLang("en");
  setTerminal({ terminalCode: "k01", branchId: "7", branchName: "Kemang" });
  const printed: string[] = [];
  unitPrinterModule.printBt = async (address) => printed.push(address);
  render(
    <DeviceScreen size={{ width: 1280, height: 800 }}>
      <PrintersScreen />
    </DeviceScreen>,
  );
  await screen.findByText("No Printer Found");
  fireEvent.changeText(screen.getByPlaceholderText(/^Station name/), "Kasir");
  press("Add Station");
  press("Test Print");
  await screen.findByText("No Printer Found");

  // Pressing a button in this list doesn't take the focus from the field. So the test print itself
  // must save the address.
  fireEvent.changeText(screen.getByPlaceholderText(/^MAC/), " AA:BB ");
  press("Test Print");
  await screen.findByText("Kasir test print sent (1 bytes).");
  expect(printed).toEqual(["AA:BB"]);
  press("Use on This Terminal");
  const station = { name: "Kasir", address: "AA:BB", connected: true, terminalCode: "K01" };
  await waitFor(async () => expect(await loadStoredStations()).toMatchObject([station]));
  expect(await queryFirst("SELECT printerPort FROM ms_station")).toEqual({ printerPort: "AA:BB" });
});
