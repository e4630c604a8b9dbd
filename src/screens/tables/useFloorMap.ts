import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useEffect, useState } from "react";
import { getJSON } from "../../base/store";
import { appState } from "../../platform/appState";
import { getBranchId } from "../../session/binding";
import { loadBookings, pullBookings } from "../../shop/bookings/bookingList";
import { describeExpected } from "../../shop/bookings/keptTables";
import { loadFloor } from "../../shop/orders/floor";
import { readHeldTables } from "../../shop/tables/heldTables";
import { TABLE_SERVER_NOTE_KEY } from "../../shop/tables/tableTransition";
import { onPulled } from "../../sync/pull/pullMaster";
import { refreshTables } from "../../sync/pull/refreshTables";
import { useFreshData } from "../../ui/useFreshData";

/** No live message tells of a table. */
const REFRESH_MS = 15_000;

/**
 * The floor as this device knows it, at once. What the backend has heard from others follows, for as long as
 * somebody looks.
 */
export function useFloorMap() {
  const { data, hasFailed, readAgain } = useFreshData(loadMap);
  const [guests, setGuests] = useState<Readonly<Record<string, string>>>({});
  const tables = data?.tables;
  useEffect(() => onPulled(readAgain), [readAgain]);

  useFocusEffect(
    useCallback(() => {
      let isAsking = false;
      const refresh = () => {
        if (isAsking || !appState.isActive()) return;
        isAsking = true;
        void refreshTables().finally(() => {
          isAsking = false;
        });
      };
      refresh();
      void pullBookings(getBranchId()).then(readAgain);
      const timer = setInterval(refresh, REFRESH_MS);
      const stop = appState.subscribe(refresh);
      return () => {
        clearInterval(timer);
        stop();
      };
    }, [readAgain]),
  );

  useEffect(() => {
    // The next guests aren't those whose name stood there.
    const free = tables?.filter(({ state }) => state === "kosong").map(({ id }) => id) ?? [];
    setGuests((all) => {
      const left = Object.entries(all).filter(([id]) => !free.includes(id));
      return left.length === Object.keys(all).length ? all : Object.fromEntries(left);
    });
  }, [tables]);

  return {
    tables,
    hasFailed,
    readAgain,
    guests: { ...guests, ...data?.expected },
    held: data?.held ?? NONE,
    /** The backend finds a party too large for its table. */
    isTooSmall: data?.note === "capacity",
    /**
     * Texts by table id. They stay until the table is free, or this screen has gone; where it is reserved, the next guests
     * stand there.
     */
    nameGuests: (texts: Readonly<Record<string, string>>) => {
      setGuests((all) => ({ ...all, ...texts }));
      readAgain();
    },
  };
}

export type FloorMap = ReturnType<typeof useFloorMap>;

const NONE: ReadonlySet<string> = new Set();

async function loadMap() {
  const [tables, held, note, bookings] = await Promise.all([
    loadFloor(),
    readHeldTables(),
    getJSON<unknown>(TABLE_SERVER_NOTE_KEY, ""),
    loadBookings(getBranchId()).catch(() => []),
  ]);
  const reserved = tables.filter(({ state }) => state === "dipesan");
  const expected = reserved.map(({ id, number }) => [id, describeExpected(bookings, number)]);
  return { tables, held, note, expected: Object.fromEntries(expected) };
}
