import { useEffect, useState } from "react";
import {
  getTimerConfig,
  saveTimerConfig,
  type TableTimerConfig,
} from "../../shop/tables/tableTimers";
import { whenLoaded } from "../../ui/whenLoaded";

/**
 * Returns the settings of the table timers, and a function that changes them. The settings are null
 * until they are loaded. A change before that is ignored, because it would overwrite them.
 */
export function useTableTimerConfig(): [
  TableTimerConfig | null,
  (change: Partial<TableTimerConfig>) => void,
] {
  const [config, setConfig] = useState<TableTimerConfig | null>(null);
  useEffect(() => whenLoaded(getTimerConfig(), setConfig), []);
  useEffect(() => {
    if (config) void saveTimerConfig(config);
  }, [config]);
  return [config, (change) => setConfig((before) => before && { ...before, ...change })];
}
