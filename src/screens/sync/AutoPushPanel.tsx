import { useEffect, useState } from "react";
import { StyleSheet } from "react-native";
import {
  changeSyncOptions,
  restoreAutoSyncPrefs,
  type SyncOptions,
} from "../../sync/push/autoPush";
import { AppText } from "../../ui/AppText";
import { Panel } from "../../ui/Panel";
import { SwitchRow } from "../../ui/SwitchRow";
import { colors } from "../../ui/theme";
import { useLang } from "../../ui/useLang";
import { whenLoaded } from "../../ui/whenLoaded";

/** Lets the user choose when the device pushes data automatically. */
export function AutoPushPanel() {
  const { t } = useLang();
  const [options, change] = useSyncOptions();
  const { auto, wifiOnly } = options ?? { auto: true, wifiOnly: false };
  return (
    <Panel title={t("sync.opts")}>
      <SwitchRow
        label={t("sync.auto")}
        on={auto}
        disabled={!options}
        onPress={() => change({ auto: !auto, wifiOnly })}
      />
      <SwitchRow
        label={t("sync.wifi")}
        on={wifiOnly}
        disabled={!options}
        onPress={() => change({ auto, wifiOnly: !wifiOnly })}
      />
      <AppText size={13} color={colors.muted} style={styles.note}>
        {t("sync.pullOrder")}
      </AppText>
    </Panel>
  );
}

/** The stored options; null until they are loaded. A change before that would overwrite them. */
function useSyncOptions(): [SyncOptions | null, (next: SyncOptions) => void] {
  const [options, setOptions] = useState<SyncOptions | null>(null);
  useEffect(() => whenLoaded(restoreAutoSyncPrefs(), setOptions), []);
  const change = (next: SyncOptions) => {
    setOptions(next);
    changeSyncOptions(next);
  };
  return [options, change];
}

const styles = StyleSheet.create({ note: { lineHeight: 19 } });
