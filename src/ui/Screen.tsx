import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { ScreenHeader, type ScreenHeaderProps } from "./ScreenHeader";
import { colors } from "./theme";

type ScreenProps = ScreenHeaderProps & { children?: ReactNode };

/** A screen with its header. */
export function Screen({ children, ...header }: ScreenProps) {
  return (
    <View style={styles.screen}>
      <ScreenHeader {...header} />
      {children}
    </View>
  );
}

const styles = StyleSheet.create({ screen: { flex: 1, backgroundColor: colors.bg } });
