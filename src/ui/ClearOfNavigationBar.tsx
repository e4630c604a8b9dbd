import { createContext, type ReactNode, useContext } from "react";
import { View } from "react-native";
import { type EdgeInsets, SafeAreaInsetsContext } from "react-native-safe-area-context";

/** The insets of the whole window; null outside a `ClearOfNavigationBar`. */
export const WindowInsets = createContext<EdgeInsets | null>(null);

/**
 * Ends its content at the system's navigation bar, because nothing below that can be read or pressed. On phones that
 * lie on their side, the bar stands at the side. Around all screens, and in each window above them; its content has
 * no inset left but the upper one.
 */
export function ClearOfNavigationBar({ children }: { children: ReactNode }) {
  const own = useContext(SafeAreaInsetsContext);
  const insets = useContext(WindowInsets) ?? own;
  if (!insets) return children;
  const { top, bottom, left, right } = insets;
  return (
    <WindowInsets value={insets}>
      <SafeAreaInsetsContext value={{ top, bottom: 0, left: 0, right: 0 }}>
        <View style={{ flex: 1, paddingBottom: bottom, paddingLeft: left, paddingRight: right }}>
          {children}
        </View>
      </SafeAreaInsetsContext>
    </WindowInsets>
  );
}
