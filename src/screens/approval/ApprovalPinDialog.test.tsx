import { act, fireEvent, render, screen } from "@testing-library/react-native";
import type { DemoBackend, ScriptedAnswer } from "../../../demo/backend";
import { connectTill } from "../../../tests/unit/device";
import { setLang } from "../../base/i18n/language";
import { approveByPin } from "../../staff/access/supervisor";
import { ApprovalPinDialog } from "./ApprovalPinDialog";

let backend: DemoBackend;
beforeEach(async () => {
  setLang("en");
  backend = await connectTill();
});
afterEach(() => backend.close());

test.each([
  ["there is no network", { drop: "before" }, 2],
  ["the backend got too many requests", { status: 429, body: {} }, 2],
  ["the backend has locked PINs", { status: 423, body: { error: "SUPERVISOR_PIN_LOCKED" } }, 2],
  ["the backend refused the PIN", { status: 403, body: { success: false, code: "DENIED" } }, 1],
] satisfies [string, ScriptedAnswer, number][])(
  "the same PIN can be sent again unless the backend refused it: %s",
  async (_why, answer, requestCount) => {
    const onApproved = jest.fn();
    const checkPin = (pin: string, isRepeated: boolean) =>
      approveByPin(pin, "sale.refund", isRepeated);
    const noop = () => {};
    render(
      <ApprovalPinDialog
        title="PIN"
        hint=""
        judge={checkPin}
        onApproved={onApproved}
        onClose={noop}
      />,
    );
    fireEvent.changeText(screen.getAllByLabelText("PIN").at(-1) as never, "111222");
    backend.answerNext("POST auth/supervisor-approve", answer);
    for (const _tap of [1, 2]) {
      fireEvent.press(screen.getByRole("button", { name: "OK" }));
      await act(() => new Promise((resolve) => setTimeout(resolve, 900)));
    }
    expect(backend.requests).toHaveLength(requestCount);
    expect(onApproved).toHaveBeenCalledTimes(requestCount - 1);
  },
);

test("after a refusal, a digit begins a new PIN, and ⌫ corrects the old one", async () => {
  const checkPin = jest.fn(async () => ({ ok: false, message: "Wrong PIN" }));
  const noop = () => {};
  render(
    <ApprovalPinDialog title="PIN" hint="" judge={checkPin} onApproved={noop} onClose={noop} />,
  );
  const press = (name: string) => fireEvent.press(screen.getByRole("button", { name }));
  for (const keys of [[..."1111"], [..."2222"], ["Delete", "3"], [..."44"]]) {
    for (const key of [...keys, "OK"]) press(key);
    await act(() => new Promise((resolve) => setTimeout(resolve, 900)));
  }
  const typed = checkPin.mock.calls.map(([pin]: unknown[]) => pin);
  expect(typed).toEqual(["1111", "2222", "2223", "44"]);
});
