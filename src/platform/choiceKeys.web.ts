/*
 * Turns key presses into clicks on elements with a choice role, through one listener on the whole
 * document. The space bar clicks the focused choice, an arrow key its neighbour in the radio
 * group. Other keys keep their normal effect.
 */
import type { ListenToChoiceKeys } from "./choiceKeys.types";

const CHOICE_SELECTOR = ["radio", "checkbox", "switch", "menuitem", "tab"]
  .map((role) => `[role="${role}"]`)
  .join();

const STEP_OF_KEY: Readonly<Record<string, number>> = {
  ArrowRight: 1,
  ArrowDown: 1,
  ArrowLeft: -1,
  ArrowUp: -1,
};

function handleKey(event: KeyboardEvent): void {
  const choice = event.target;
  if (!(choice instanceof HTMLElement) || !choice.matches(CHOICE_SELECTOR)) return;
  // Keys that aren't in the table give step 0, for which there is no neighbour.
  const next = event.key === " " ? choice : findNeighbour(choice, STEP_OF_KEY[event.key] ?? 0);
  if (!next) return;
  // Keeps the page from scrolling.
  event.preventDefault();
  next.focus();
  next.click();
}

function findNeighbour(choice: HTMLElement, step: number): HTMLElement | undefined {
  const group = choice.closest('[role="radiogroup"]');
  if (step === 0 || !group) return undefined;
  const choices = [
    ...group.querySelectorAll<HTMLElement>('[role="radio"]:not([aria-disabled="true"])'),
  ];
  // Wraps around at both ends. With three choices, 2 + 1 gives index 0, and 0 - 1 gives -1, which
  // `at` takes as the last.
  return choices.at((choices.indexOf(choice) + step) % choices.length);
}

export const listenToChoiceKeys: ListenToChoiceKeys = () => {
  document.addEventListener("keydown", handleKey);
  return () => document.removeEventListener("keydown", handleKey);
};
