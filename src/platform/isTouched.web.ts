import type { IsTouched } from "./isTouched.types";

export const isTouched: IsTouched = (view, { target }) =>
  (view as unknown as Node).contains(target as unknown as Node);
