import { act, fireEvent, render, screen } from "@testing-library/react-native";
import { Profiler } from "react";
import { Dimensions, StyleSheet } from "react-native";
import { appAlert } from "../base/alerts";
import { lockLangEn, setLang, unlockLang } from "../base/i18n/language";
import { setItem } from "../base/store";
import { AppAlertHost } from "./AppAlertHost";
import { AppText } from "./AppText";
import { AppButton } from "./Button";
import { AppInput } from "./Input";
import { LanguageSwitch } from "./LanguageSwitch";
import { LinkRow } from "./LinkRow";
import { FittedMoney } from "./Money";
import { colors } from "./theme";
import { useLang } from "./useLang";

function setWindowWidth(width: number) {
  const window = { width, height: 800, scale: 1, fontScale: 1 };
  act(() => Dimensions.set({ window, screen: window }));
}

const styleOf = (node: { props: { style?: unknown } }) =>
  StyleSheet.flatten(node.props.style as object) as Record<string, unknown>;

test.each([
  [767, "md", 46, 14],
  [768, "md", 50, 15],
  [767, undefined, 56, 16],
  [768, undefined, 60, 17],
] as const)(
  "in a window %d wide, a button of size %s is %d high",
  (width, size, height, fontSize) => {
    setWindowWidth(width);
    render(<AppButton title="Bayar" size={size} />);
    expect(styleOf(screen.getByRole("button"))).toMatchObject({ height });
    expect(styleOf(screen.getByText("Bayar"))).toMatchObject({ fontSize });
  },
);

test.each([
  ["an amount", <FittedMoney key="" text="Rp 1.070.000" size={28} />, 157],
  ["a button with an amount", <AppButton key="" title="Rp 1.070.000" size="xl" />, 120],
])("%s fits into its space even if the system's text size is larger", (_what, element, width) => {
  render(element);
  const text = screen.getByText("Rp 1.070.000");
  fireEvent(text, "layout", { nativeEvent: { layout: { width } } });
  const enlargement = text.props.allowFontScaling === false ? 1 : 1.3;
  const characterWidth = Number(styleOf(text).fontSize) * enlargement * 0.49;
  expect(characterWidth * "Rp 1.070.000".length).toBeLessThanOrEqual(width);
});

test("a text without any room doesn't get the font size 0, which would end the app on Android", () => {
  render(<FittedMoney text="Rp 1.070.000" size={28} />);
  const text = screen.getByText("Rp 1.070.000");
  fireEvent(text, "layout", { nativeEvent: { layout: { width: 0 } } });
  expect(styleOf(text).fontSize).toBeGreaterThan(0);
});

test("a disabled button can't be pressed and looks disabled", () => {
  const onPress = jest.fn();
  render(<AppButton title="Hapus" variant="danger" disabled onPress={onPress} />);
  fireEvent.press(screen.getByRole("button"));
  expect(onPress).not.toHaveBeenCalled();
  expect(styleOf(screen.getByText("Hapus")).color).toBe(colors.muted);
});

test.each([
  ["Wajib diisi", colors.red, true],
  [true, colors.red, false],
  ["", "#BDBDBD", false],
  [undefined, "#BDBDBD", false],
])(
  "a field with the error %j shows a red border, and the text if there is one",
  (error, borderColor, hasLine) => {
    render(<AppInput label="Nama" error={error} />);
    const box = screen.getByLabelText("Nama").parent?.parent;
    expect(box && styleOf(box).borderColor).toBe(borderColor);
    expect(screen.queryByText("Wajib diisi") !== null).toBe(hasLine);
  },
);

test.each([
  [{}, "submit"],
  [{ multiline: true }, "newline"],
  [{ submitBehavior: "blurAndSubmit" }, "blurAndSubmit"],
] as const)("in a field with %j, Enter does %j", (props, behavior) => {
  render(<AppInput label="Catatan" {...props} />);
  expect(screen.getByLabelText("Catatan").props.submitBehavior).toBe(behavior);
});

test("a row that can't be pressed doesn't disable the control at its right", () => {
  render(<LinkRow title="Bahasa" right={<LanguageSwitch />} />);
  let node: typeof screen.root | null = screen.getByRole("radio", { name: "ID" });
  for (; node; node = node.parent) expect(node.props.accessibilityState?.disabled).not.toBe(true);
});

test("alerts are shown one after the other, and a choice runs once", () => {
  render(<AppAlertHost />);
  const onDelete = jest.fn();
  act(() => {
    appAlert("Hapus bill?", "Tidak bisa dibatalkan.", [
      { text: "Batal", style: "cancel" },
      { text: "Hapus", style: "destructive", onPress: onDelete },
    ]);
    appAlert("Tersimpan");
  });
  expect(styleOf(screen.getByText("Batal")).color).toBe(colors.blue);
  expect(screen.queryByText("Tersimpan")).toBeNull();
  // The system's Back doesn't close an alert with a choice.
  fireEvent(screen.getByText("Hapus bill?"), "requestClose");
  fireEvent.press(screen.getByText("Hapus"));
  expect(onDelete).toHaveBeenCalledTimes(1);
  expect(screen.queryByText("Hapus bill?")).toBeNull();
  screen.getByText("Tersimpan");
  fireEvent.press(screen.getByText("Close"));
  expect(screen.queryByText("Tersimpan")).toBeNull();
});

function BackTitle() {
  const { t } = useLang();
  return <AppText>{t("c_back")}</AppText>;
}

test("locking the language twice renders nothing again, and changing it renders all screens", () => {
  const onRender = jest.fn();
  render(
    <Profiler id="title" onRender={onRender}>
      <BackTitle />
    </Profiler>,
  );
  act(lockLangEn);
  onRender.mockClear();
  act(lockLangEn);
  expect(onRender).not.toHaveBeenCalled();
  act(unlockLang);
  act(() => setLang("id"));
  screen.getByText("Kembali");
  act(() => setLang("en"));
  screen.getByText("Back");
});

test("the first screen is shown in the stored language", async () => {
  setLang("en");
  await setItem("tamboru.lang", "id");
  render(
    <>
      <BackTitle />
      <BackTitle />
    </>,
  );
  expect(await screen.findAllByText("Kembali")).toHaveLength(2);
  act(() => setLang("en"));
});
