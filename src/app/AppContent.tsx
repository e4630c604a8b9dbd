import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { AppAlertHost } from "../ui/AppAlertHost";
import { ClearOfNavigationBar } from "../ui/ClearOfNavigationBar";
import { DoubleTapGuard, tapListeners } from "../ui/DoubleTapGuard";
import { colors } from "../ui/theme";
import { DatabaseProblemScreen } from "./DatabaseProblemScreen";
import { GuardedStacks } from "./navigation/GuardedStacks";
import { useAppServices } from "./useAppServices";
import type { StartState } from "./useStoredState";

/**
 * The app's screens and background tasks. `loader` covers the screens until `state.ready`, because
 * the stored session may not have been read yet.
 */
export function AppContent({ state, loader }: { state: StartState; loader: ReactNode }) {
  const { problem, openAgain, beginAnew } = useAppServices(state);
  return (
    <View {...tapListeners} style={styles.root}>
      <ClearOfNavigationBar>
        {problem ? (
          <DatabaseProblemScreen problem={problem} onRetry={openAgain} onBeginAnew={beginAnew} />
        ) : (
          <GuardedStacks loggedIn={state.loggedIn} bound={state.bound} />
        )}
      </ClearOfNavigationBar>
      <DoubleTapGuard />
      <AppAlertHost />
      {state.ready ? null : <View style={StyleSheet.absoluteFill}>{loader}</View>}
    </View>
  );
}

const styles = StyleSheet.create({ root: { flex: 1, backgroundColor: colors.navy } });
