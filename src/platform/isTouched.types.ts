import type { NativeTouchEvent, View } from "react-native";

/** Whether the finger has landed on the view. */
export type IsTouched = (view: Pick<View, "measure">, finger: NativeTouchEvent) => boolean;
