import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { AppButton, type AppButtonProps } from "./Button";

type DialogButton = Pick<AppButtonProps, "title" | "disabled" | "onPress">;

type DialogButtonsProps = { back: DialogButton; next: DialogButton; style?: StyleProp<ViewStyle> };

/** The two buttons at the end of a dialog, side by side: one goes back, the other one confirms. */
export function DialogButtons({ back, next, style }: DialogButtonsProps) {
  const halfButton = { fullWidth: false, style: styles.half } as const;
  return (
    <View style={[styles.row, style]}>
      <AppButton {...halfButton} variant="secondary" {...back} />
      <AppButton {...halfButton} {...next} />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: "row", gap: 8 },
  half: { flex: 1 },
});
