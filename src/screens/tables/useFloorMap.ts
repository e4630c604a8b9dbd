import { useFocusEffect } from "@react-navigation/native";
import { useCallback, useEffect, useState } from "react";
import { getJSON } from "../../base/store";
import { appState } from "../../platform/appState";
import { getBranchId } from "../../session/binding";
import { loadBookings, pullBookings } from "../../shop/bookings/bookingList";
import { describeNextBooking } from "../../shop/bookings/keptTables";
import { loadFloor } from "../../shop/orders/floor";
import { loadTablesOnHold } from "../../shop/tables/tablesOnHold";
import { TABLE_SERVER_NOTE_KEY } from "../../shop/tables/tableTransition";
import { onPulled } from "../../sync/pull/pullMaster";
import { refreshTables } from "../../sync/pull/refreshTables";
import { useFreshData } from "../../ui/useFreshData";

/** How often the tables are pulled. The backend sends no live messages about them. */
const REFRESH_MS = 15_000;

/**
 * The tables as stored on this device. While the screen is shown, the changes of other devices are
 * pulled every 15 seconds.
 */
export function useFloorMap() {
  const { data, hasFailed, readAgain } = useFreshData(loadFloorMap);
  const [guests, setGuests] = useState<Readonly<Record<string, string>>>({});
  const tables = data?.tables;
  useEffect(() => onPulled(readAgain), [readAgain]);

  useFocusEffect(
    useCallback(() => {
      let isRefreshing = false;
      const refresh = () => {
        if (isRefreshing || !appState.isActive()) return;
        isRefreshing = true;
        void refreshTables().finally(() => {
          isRefreshing = false;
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
    // Removes the texts of free tables, since they were about former guests.
    const freeIds = tables?.filter(({ state }) => state === "kosong").map(({ id }) => id) ?? [];
    setGuests((all) => {
      const remaining = Object.entries(all).filter(([id]) => !freeIds.includes(id));
      return remaining.length === Object.keys(all).length ? all : Object.fromEntries(remaining);
    });
  }, [tables]);

  return {
    tables,
    hasFailed,
    readAgain,
    guests: { ...guests, ...data?.expected },
    held: data?.held ?? NO_TABLES,
    /**
     * True if the backend has reported that some table is too small for its guests. It isn't known
     * which table.
     */
    isTooSmall: data?.note === "capacity",
    /**
     * Sets texts about guests, by table id. They are shown until the table is free or the screen
     * closes. A reserved table shows its next booking instead.
     */
    nameGuests: (texts: Readonly<Record<string, string>>) => {
      setGuests((all) => ({ ...all, ...texts }));
      readAgain();
    },
  };
}

export type FloorMap = ReturnType<typeof useFloorMap>;

const NO_TABLES: ReadonlySet<string> = new Set();

async function loadFloorMap() {
  const [tables, held, note, bookings] = await Promise.all([
    loadFloor(),
    loadTablesOnHold(),
    getJSON<unknown>(TABLE_SERVER_NOTE_KEY, ""),
    loadBookings(getBranchId()).catch(() => []),
  ]);
  const reserved = tables.filter(({ state }) => state === "dipesan");
  const expected = reserved.map(({ id, number }) => [id, describeNextBooking(bookings, number)]);
  return { tables, held, note, expected: Object.fromEntries(expected) };
}
