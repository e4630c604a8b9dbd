import { useCallback, useEffect, useRef, useState } from "react";
import type { PrinterStation } from "../../shop/printing/station";
import { loadStations, persistStation, saveStations } from "../../shop/printing/stations";
import { whenLoaded } from "../../ui/whenLoaded";

type Stations = readonly PrinterStation[];

/** Changes the list as it stands by then. Of the changed one, `pickRows` has what the database hears of. */
export type ChangeStations = (
  change: (stations: Stations) => Stations,
  pickRows?: (stations: Stations) => Stations,
) => void;

/** null until the list has been read: saved any sooner, it would be empty. */
export function useStations(): [stations: Stations | null, change: ChangeStations] {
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
      // A test that ends later must not write over what the next visit has changed.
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
