import { type ReactNode, useEffect, useId } from "react";
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { stayAwake } from "../../platform/keepAwake";
import { colors } from "../../ui/theme";

type WallScreenProps = { children: ReactNode; style?: StyleProp<ViewStyle> };

/** The frame of a screen that hangs on a wall. It keeps the display switched on. */
export function WallScreen({ children, style }: WallScreenProps) {
  const name = useId();
  const { top } = useSafeAreaInsets();
  useEffect(() => stayAwake(name), [name]);
  return <View style={[styles.screen, { paddingTop: top }, style]}>{children}</View>;
}

const styles = StyleSheet.create({ screen: { flex: 1, backgroundColor: colors.bg } });
