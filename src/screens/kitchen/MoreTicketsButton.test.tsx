import { fireEvent, render, screen } from "@testing-library/react-native";
import { setLang } from "../../base/i18n/language";
import type { KitchenTicket } from "../../shop/kitchen/ticket";
import { MoreTicketsButton } from "./MoreTicketsButton";

const now = Date.parse("2026-12-29T12:00:00Z");
const ticket = (minutesAgo: number, status = "Baru") =>
  ({ status, since: now - minutesAgo * 60_000 }) as KitchenTicket;

test("the button counts the unserved tickets of the last eight hours and scrolls to the oldest of them", () => {
  setLang("en");
  const onPress = jest.fn();
  const oldest = ticket(40);
  const forgotten = [ticket(60, "Selesai"), ticket(15 * 60), ticket(288 * 60)];
  const hint = (tickets: KitchenTicket[]) => (
    <MoreTicketsButton tickets={tickets} now={now} onPress={onPress} />
  );
  const { rerender } = render(hint([ticket(12), oldest, ...forgotten]));
  fireEvent.press(screen.getByText("2 - 40 min !"));
  expect(onPress).toHaveBeenCalledWith(oldest);
  rerender(hint(forgotten));
  expect(screen.queryByRole("button")).toBeNull();
});
