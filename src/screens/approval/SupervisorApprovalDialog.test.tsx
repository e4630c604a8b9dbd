import { act, fireEvent, render, screen } from "@testing-library/react-native";
import type { DemoBackend } from "../../../demo/backend";
import { connectDevice } from "../../../tests/unit/device";
import { setLang } from "../../base/i18n/language";
import {
  SupervisorApprovalDialog,
  type SupervisorApprovalDialogProps,
} from "./SupervisorApprovalDialog";

const ROUTE = "POST api/v1/terminals/{id}/supervisor-approve";

let backend: DemoBackend;
beforeEach(async () => {
  setLang("en");
  backend = await connectDevice();
});
afterEach(() => backend.close());

const onApproved = jest.fn();
const createDialog = (props: Partial<SupervisorApprovalDialogProps> = {}) => (
  <SupervisorApprovalDialog
    visible
    action="ORDER_VOID"
    refId="TRX-1"
    fallbackAccessKey="order.void"
    onApproved={onApproved}
    onCancel={() => {}}
    {...props}
  />
);

function fillIn(supervisorId: string, reason: string, pin: string) {
  fireEvent.changeText(screen.getByLabelText("Supervisor ID (numeric)"), supervisorId);
  fireEvent.changeText(screen.getByLabelText(/^Approval reason/), reason);
  fireEvent.changeText(screen.getByLabelText("Supervisor PIN"), pin);
}

const findApproveButton = () => screen.getByRole("button", { name: /Approve|Checking/ });

test.each([
  ["12", "wrong item", "4829", {}, true],
  ["1a2", "wrong item", "48-29", {}, true],
  ["000", "wrong item", "4829", {}, false],
  ["12", "  ", "4829", {}, false],
  ["12", "wrong item", "482x", {}, false],
  ["12", "on the house", "4829", { action: "COMPLIMENT_SETTLE", refId: "0123" }, false],
  ["12", "on the house", "4829", { action: "COMPLIMENT_SETTLE", refId: "1234567" }, true],
])(
  "supervisor %j, reason %j, PIN %j, %j: the Approve button is enabled: %s",
  (id, reason, pin, props, enabled) => {
    render(createDialog(props));
    fillIn(id, reason, pin);
    expect(
      findApproveButton().props["aria-disabled"] ??
        findApproveButton().props.accessibilityState?.disabled,
    ).toBe(!enabled);
  },
);

test("an approval that arrives after the dialog was closed isn't used", async () => {
  const approvalAnswer = { body: { success: true, data: { approvalId: "A-1" } } };
  for (const isDialogClosed of [true, false]) {
    const answer = backend.holdNext(ROUTE, approvalAnswer);
    const { rerender, unmount } = render(createDialog());
    fillIn("12", "wrong item", "4829");
    fireEvent.press(findApproveButton());
    if (isDialogClosed) rerender(createDialog({ visible: false }));
    answer.send();
    await act(() => new Promise((resolve) => setTimeout(resolve, 200)));
    expect(onApproved).toHaveBeenCalledTimes(isDialogClosed ? 0 : 1);
    unmount();
  }
});
