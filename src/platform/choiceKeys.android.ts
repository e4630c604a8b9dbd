import type { ListenToChoiceKeys } from "./choiceKeys.types";

/** The system does it. */
export const listenToChoiceKeys: ListenToChoiceKeys = () => () => {};
