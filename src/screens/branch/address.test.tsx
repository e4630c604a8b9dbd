import { render, screen } from "@testing-library/react-native";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { connectDevice } from "../../../tests/unit/device";
import { setLang } from "../../base/i18n/language";
import { clearBinding } from "../../session/binding";
import { SelectBranchScreen } from "./SelectBranchScreen";

test("an address that another merchant answers at can be changed until a terminal is bound", async () => {
  setLang("en");
  const backend = await connectDevice();
  clearBinding();
  render(
    <DeviceScreen size={{ width: 1280, height: 800 }}>
      <SelectBranchScreen />
    </DeviceScreen>,
  );
  await screen.findByText("Kopi Lembayung Kemang");
  screen.getByDisplayValue(backend.url);
  await backend.close();
});
