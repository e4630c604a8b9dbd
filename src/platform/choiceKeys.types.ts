/** Lets a keyboard use choices as it uses buttons: the space bar chooses, the arrows go to the next one. */
export type ListenToChoiceKeys = () => () => void;
