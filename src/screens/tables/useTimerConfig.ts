import { useEffect, useState } from "react";
import {
  getTimerConfig,
  saveTimerConfig,
  type TableTimerConfig,
} from "../../shop/tables/tableTimers";
import { whenLoaded } from "../../ui/whenLoaded";

/**
 * The settings of the table timers, and a function that changes them. null until they are loaded: a
 * change before that would overwrite them.
 */
export function useTimerConfig(): [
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
