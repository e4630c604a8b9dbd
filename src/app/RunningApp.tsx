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
 * Everything that the app does and shows once its stored state is there. While a stored session is still
 * waited for, the first screen gets ready behind the loader.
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
