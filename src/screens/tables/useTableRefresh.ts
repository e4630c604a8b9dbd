import { useFocusEffect } from "@react-navigation/native";
import { useCallback } from "react";
import { onPulled } from "../../sync/pull/pullMaster";
import { refreshTables } from "../../sync/pull/refreshTables";

/**
 * Refreshes the tables whenever the screen comes to the front. Calls `readAgain` after each pull of
 * the refresh: the pull of the sales can be slow, and the states of the tables are known before it.
 */
export function useTableRefresh(readAgain: () => void): void {
  useFocusEffect(
    useCallback(() => {
      const stop = onPulled(readAgain);
      void refreshTables().finally(stop);
      return stop;
    }, [readAgain]),
  );
}
