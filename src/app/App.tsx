import { hideAsync as hideSplash, preventAutoHideAsync } from "expo-splash-screen";
import { useEffect, useState } from "react";
import { ActivityIndicator, StatusBar, StyleSheet, View } from "react-native";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { colors } from "../ui/theme";
import { useAppFontsReady } from "./useAppFontsReady";
import { useStoredState } from "./useStoredState";

preventAutoHideAsync().catch(() => null);

export function App() {
  const fontsLoaded = useAppFontsReady();
  const state = useStoredState();
  const AppContent = useLazyAppContent(state.restored);

  useEffect(() => {
    if (fontsLoaded) hideSplash().catch(() => null);
  }, [fontsLoaded]);

  return (
    // Around the loader too, so that the safe area is known when the first screen needs it.
    <SafeAreaProvider>
      <StatusBar barStyle="light-content" />
      {AppContent && fontsLoaded ? <AppContent state={state} loader={<Loader />} /> : <Loader />}
    </SafeAreaProvider>
  );
}

/**
 * Returns the component with the rest of the app's code; undefined until that code is loaded.
 * Loading starts once `mayLoad` is true: earlier, it would slow down the reading of the stored
 * state.
 */
function useLazyAppContent(mayLoad: boolean) {
  const [loaded, setLoaded] = useState<typeof import("./AppContent") | null>(null);
  useEffect(() => {
    if (mayLoad) void import("./AppContent").then(setLoaded);
  }, [mayLoad]);
  return loaded?.AppContent;
}

function Loader() {
  return (
    <View style={styles.loader}>
      <ActivityIndicator size="large" color={colors.orange} />
    </View>
  );
}

const styles = StyleSheet.create({
  loader: {
    flex: 1,
    alignItems: "center",
    justifyContent: "center",
    backgroundColor: colors.navy,
  },
});
