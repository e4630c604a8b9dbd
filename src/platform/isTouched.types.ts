import type { NativeTouchEvent, View } from "react-native";

/** Whether the finger has landed on the view. */
export type IsTouched = (view: View, finger: NativeTouchEvent) => boolean;
