import { fireEvent, render, screen } from "@testing-library/react-native";
import { setLang } from "../../base/i18n/language";
import type { KitchenTicket } from "../../shop/kitchen/ticket";
import { MoreTicketsButton } from "./MoreTicketsButton";

const now = Date.parse("2026-12-29T12:00:00Z");
const createTicket = (minutesAgo: number, status = "Baru") =>
  ({ status, since: now - minutesAgo * 60_000 }) as KitchenTicket;

test("the button counts the unserved tickets of the last eight hours and scrolls to the oldest of them", () => {
  setLang("en");
  const onPress = jest.fn();
  const oldest = createTicket(40);
  const ignoredTickets = [
    createTicket(60, "Selesai"),
    createTicket(15 * 60),
    createTicket(288 * 60),
  ];
  const tickets = [createTicket(1), createTicket(12), oldest, ...ignoredTickets];
  const createButton = (from: number, to: number) => (
    <MoreTicketsButton tickets={tickets} visible={{ from, to }} now={now} onPress={onPress} />
  );
  const { rerender } = render(createButton(0, 1));
  fireEvent.press(screen.getByText("2 - 40 min !"));
  expect(onPress).toHaveBeenCalledWith(oldest);
  rerender(createButton(2, 4));
  expect(screen.queryByRole("button")).toBeNull();
  // Only tickets that nobody has to cook are visible.
  rerender(createButton(3, 6));
  expect(screen.getByRole("button")).toHaveTextContent("3 - 40 min !");
});
