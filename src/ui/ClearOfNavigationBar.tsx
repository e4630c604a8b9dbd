import { createContext, type ReactNode, useContext } from "react";
import { View } from "react-native";
import { type EdgeInsets, SafeAreaInsetsContext } from "react-native-safe-area-context";

/** The insets of the whole window; null outside a `ClearOfNavigationBar`. */
export const WindowInsets = createContext<EdgeInsets | null>(null);

/**
 * Ends its content above the system's navigation bar, or beside it on a phone in landscape. It
 * wraps all screens and the content of each dialog. For the content, all insets but the top one are
 * 0.
 */
export function ClearOfNavigationBar({ children }: { children: ReactNode }) {
  const ownInsets = useContext(SafeAreaInsetsContext);
  const insets = useContext(WindowInsets) ?? ownInsets;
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
