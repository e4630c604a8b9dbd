import { hideAsync as hideSplash, preventAutoHideAsync } from "expo-splash-screen";
import { useEffect, useState } from "react";
import { ActivityIndicator, StatusBar, StyleSheet, View } from "react-native";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { AppAlertHost } from "../ui/AppAlertHost";
import { colors } from "../ui/theme";
import { OpenElsewhere } from "./OpenElsewhere";
import { useAppFonts } from "./useAppFonts";
import { useStartup } from "./useStartup";

preventAutoHideAsync().catch(() => {});

export function App() {
  const fontsLoaded = useAppFonts();
  const GuardedStacks = useStacks();
  const { ready, loggedIn, bound, openDatabaseAgain } = useStartup();

  useEffect(() => {
    if (fontsLoaded) hideSplash().catch(() => {});
  }, [fontsLoaded]);

  const isOpen = fontsLoaded && ready && GuardedStacks;
  return (
    // Around the loader too, so that the safe area is known when the first screen needs it.
    <SafeAreaProvider>
      <StatusBar barStyle="light-content" />
      {isOpen ? (
        <>
          {openDatabaseAgain ? (
            <OpenElsewhere onRetry={openDatabaseAgain} />
          ) : (
            <GuardedStacks loggedIn={loggedIn} bound={bound} />
          )}
          <AppAlertHost />
        </>
      ) : (
        <Loader />
      )}
    </SafeAreaProvider>
  );
}

/** The navigation with its screens, loaded while the app waits for its stored state. */
function useStacks() {
  const [stacks, setStacks] = useState<typeof import("./navigation/GuardedStacks") | null>(null);
  useEffect(() => {
    void import("./navigation/GuardedStacks").then(setStacks);
  }, []);
  return stacks?.GuardedStacks;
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
