/*
 * Checks the QR code help as rendered: a sentence in Indonesian, its English counterpart after the
 * language is switched on the open screen, and the notice that a press on the fourth step's video
 * raises. The alert host is rendered beside the screen so that the notice has a place to appear.
 */
import { act, fireEvent, render, screen } from "@testing-library/react-native";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import { setLang } from "../../base/i18n/language";
import { AppAlertHost } from "../../ui/AppAlertHost";
import { QrHowScreen } from "./QrHowScreen";

test("the instructions are complete sentences in both languages, and a missing video shows a notice", async () => {
  setLang("id");
  render(
    <DeviceScreen>
      <QrHowScreen />
      <AppAlertHost />
    </DeviceScreen>,
  );
  // The screen reads the stored language when it opens.
  await act(async () => {});
  screen.getByText("Masukkan Username dan Password Anda,");
  act(() => setLang("en"));
  screen.getByText("Enter your Username and Password");
  fireEvent.press(screen.getByRole("button", { name: "How to get the QR 4" }));
  screen.getByText("Video tutorial is not available in this build.");
});
