import { render, screen } from "@testing-library/react-native";
import { StyleSheet, View } from "react-native";
import { DeviceScreen } from "../../../tests/unit/DeviceScreen";
import type { AppLogRecord } from "../../base/appLog";
import { LogEntrySheet } from "./LogEntrySheet";

test("opening a log entry darkens the screen only once", () => {
  const record = { time: "12:00", tag: "sync", message: "Pull failed" } as AppLogRecord;
  render(
    <DeviceScreen>
      <LogEntrySheet record={record} levelText="Error" onClose={() => {}} />
    </DeviceScreen>,
  );
  const dims = screen.UNSAFE_getAllByType(View).filter(({ props }) => {
    const { backgroundColor } = StyleSheet.flatten(props.style) ?? {};
    return backgroundColor === "rgba(16, 24, 69, 0.55)";
  });
  expect(dims).toHaveLength(1);
});
