import { useCallback, useEffect, useRef, useState } from "react";
import type { PrinterStation } from "../../shop/printing/station";
import { loadStations, persistStation, saveStations } from "../../shop/printing/stations";
import { whenLoaded } from "../../ui/whenLoaded";

type Stations = readonly PrinterStation[];

/**
 * Changes the newest list of stations. `pickRows`: returns the changed stations that must also be
 * written to the database; none by default.
 */
export type ChangeStations = (
  change: (stations: Stations) => Stations,
  pickRows?: (stations: Stations) => Stations,
) => void;

/**
 * The printer stations, and a function that changes them. `stations` is null until they are loaded;
 * changes are ignored before that.
 */
export function usePrinterStations(): [stations: Stations | null, change: ChangeStations] {
  const [stations, setStations] = useState<Stations | null>(null);
  const latest = useRef<Stations | null>(null);

  const show = useCallback((list: Stations) => {
    latest.current = list;
    setStations(list);
    void saveStations(list);
  }, []);

  useEffect(() => {
    const stop = whenLoaded(loadStations(), show);
    return () => {
      stop();
      // Ignores later changes, for example by a slow test print. They would overwrite what the next
      // visit has changed.
      latest.current = null;
    };
  }, [show]);

  const change = useCallback<ChangeStations>(
    (next, pickRows = () => []) => {
      if (!latest.current) return;
      const list = next(latest.current);
      show(list);
      for (const station of pickRows(list)) void persistStation(station);
    },
    [show],
  );
  return [stations, change];
}
