import type { ReactNode } from "react";
import { SafeAreaProvider } from "react-native-safe-area-context";

type Size = { width: number; height: number };

const PHONE: Size = { width: 390, height: 844 };
const insets = { top: 0, left: 0, right: 0, bottom: 0 };

/**
 * Wraps what a test renders in the screen of a device without a notch. The default size is a
 * phone's.
 */
export function DeviceScreen({ size = PHONE, children }: { size?: Size; children: ReactNode }) {
  return (
    <SafeAreaProvider initialMetrics={{ frame: { x: 0, y: 0, ...size }, insets }}>
      {children}
    </SafeAreaProvider>
  );
}
