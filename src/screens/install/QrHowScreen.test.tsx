import { act, fireEvent, render, screen } from "@testing-library/react-native";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { setLang } from "../../base/i18n/language";
import { AppAlertHost } from "../../ui/AppAlertHost";
import { QrHowScreen } from "./QrHowScreen";

const frame = { x: 0, y: 0, width: 390, height: 844 };
const insets = { top: 0, left: 0, right: 0, bottom: 0 };

test("its lines read well in both languages, and the films are still to come", async () => {
  setLang("id");
  render(
    <SafeAreaProvider initialMetrics={{ frame, insets }}>
      <QrHowScreen />
      <AppAlertHost />
    </SafeAreaProvider>,
  );
  // The screen reads the stored language when it opens.
  await act(async () => {});
  screen.getByText("Masukkan Username dan Password Anda,");
  act(() => setLang("en"));
  screen.getByText("Enter your Username and Password");
  fireEvent.press(screen.getByRole("button", { name: "How to get the QR 4" }));
  screen.getByText("Video tutorial is not available in this build.");
});
