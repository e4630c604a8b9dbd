import type { ListenToChoiceKeys } from "./choiceKeys.types";

/** No test has a keyboard. */
export const listenToChoiceKeys: ListenToChoiceKeys = () => () => {};
