import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { AppAlertHost } from "../ui/AppAlertHost";
import { ClearOfNavigationBar } from "../ui/ClearOfNavigationBar";
import { TapCover, tapWatch } from "../ui/TapCover";
import { colors } from "../ui/theme";
import { DatabaseTrouble } from "./DatabaseTrouble";
import { GuardedStacks } from "./navigation/GuardedStacks";
import { useBackground } from "./useBackground";
import type { StoredState } from "./useStoredState";

/**
 * The app's screens and background tasks. Rendered once the stored state has been read. Until the
 * stored session is known too, `loader` covers the first screen.
 */
export function RunningApp({ state, loader }: { state: StoredState; loader: ReactNode }) {
  const { problem, openAgain, beginAnew } = useBackground(state);
  return (
    <View {...tapWatch} style={styles.root}>
      <ClearOfNavigationBar>
        {problem ? (
          <DatabaseTrouble problem={problem} onRetry={openAgain} onBeginAnew={beginAnew} />
        ) : (
          <GuardedStacks loggedIn={state.loggedIn} bound={state.bound} />
        )}
      </ClearOfNavigationBar>
      <TapCover />
      <AppAlertHost />
      {state.ready ? null : <View style={StyleSheet.absoluteFill}>{loader}</View>}
    </View>
  );
}

const styles = StyleSheet.create({ root: { flex: 1, backgroundColor: colors.navy } });
