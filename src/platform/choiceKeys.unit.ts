import type { ListenToChoiceKeys } from "./choiceKeys.types";

/** Does nothing, because tests have no keyboard. */
export const listenToChoiceKeys: ListenToChoiceKeys = () => () => {};
