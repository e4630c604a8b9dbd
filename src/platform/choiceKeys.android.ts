import type { ListenToChoiceKeys } from "./choiceKeys.types";

/** Does nothing, because Android handles these keys itself. */
export const listenToChoiceKeys: ListenToChoiceKeys = () => () => {};
