import { useCallback, useState } from "react";
import { StyleSheet, View } from "react-native";
import { FLOOR_SECTIONS } from "../../shop/tables/floorPlan";
import { hideKeyboardOr } from "../../ui/AboveKeyboard";
import { ConnectionBadge, isFullyOnline } from "../../ui/ConnectionBadge";
import { EmptyState } from "../../ui/EmptyState";
import { ErrorRow } from "../../ui/ErrorRow";
import { Armchair } from "../../ui/icons";
import { SideColumn } from "../../ui/SideColumn";
import { useHasSideColumn } from "../../ui/theme";
import { useConnectivity } from "../../ui/useConnectivity";
import { useLang } from "../../ui/useLang";
import { useStateFor } from "../../ui/useStateFor";
import { ScreenWithDrawerMenu } from "../home/ScreenWithDrawerMenu";
import { FloorFilters, NO_FLOOR_FILTER } from "./FloorFilters";
import { FloorFoot } from "./FloorFoot";
import { ManageTablesSheet } from "./ManageTablesSheet";
import { TableGrid } from "./TableGrid";
import { TableSheet } from "./TableSheet";
import { EMPTY_BOOKING_DRAFT } from "./tablePages";
import { ALL_SECTIONS } from "./tableTexts";
import { useFloorMap } from "./useFloorMap";

/** Shows the branch's tables. Tiles don't move when a sheet opens. */
export function TablesScreen() {
  const { t } = useLang();
  const hasSideColumn = useHasSideColumn();
  const connectivity = useConnectivity();
  const floor = useFloorMap();
  const [filter, setFilter] = useState(NO_FLOOR_FILTER);
  const [selectedId, setSelectedId] = useState<string | null>(null);
  const [isManaging, setIsManaging] = useState(false);
  const [quickSales, setQuickSales] = useState(0);
  const { tables, hasFailed, held, guests, readAgain } = floor;

  // What is typed in the sheet's form for a booking. A tap on another table discards it. Stored here,
  // because a rotation of the tablet mounts the form anew.
  const [booking, setBooking] = useStateFor(selectedId, EMPTY_BOOKING_DRAFT);
  const hasTyped = isManaging || booking !== EMPTY_BOOKING_DRAFT;
  const select = useCallback(
    (id: string) =>
      hideKeyboardOr(() => {
        setIsManaging(false);
        setSelectedId(id);
        readAgain();
      }, hasTyped),
    [readAgain, hasTyped],
  );
  const closeSheet = useCallback(() => {
    setIsManaging(false);
    setSelectedId(null);
  }, []);

  const selected = tables?.find(({ id }) => id === selectedId);
  const sections = tables
    ? [...new Set(tables.map(({ section }) => section).filter(Boolean))]
    : FLOOR_SECTIONS;
  const shown = tables?.filter(
    ({ section, state }) =>
      [ALL_SECTIONS, section].includes(filter.section) && [null, state].includes(filter.state),
  );

  const filters = <FloorFilters sections={sections} filter={filter} onChange={setFilter} />;
  const foot = (
    <FloorFoot
      quickSales={quickSales}
      onQuickSale={() => setQuickSales((count) => count + 1)}
      onManage={() => setIsManaging(true)}
    />
  );
  const sheet = selected ? (
    <TableSheet
      key={selected.id}
      table={selected}
      floor={floor}
      booking={booking}
      onBooking={setBooking}
      onClose={closeSheet}
    />
  ) : isManaging ? (
    <ManageTablesSheet floor={floor} onClose={closeSheet} />
  ) : null;
  const isCutOff = connectivity.online !== null && !isFullyOnline(connectivity);
  return (
    <ScreenWithDrawerMenu
      title={t("title_tables")}
      right={isCutOff ? <ConnectionBadge connectivity={connectivity} /> : null}
    >
      <View style={styles.columns}>
        <View style={styles.map}>
          {hasSideColumn ? null : filters}
          {hasFailed ? <ErrorRow text={t("shift_db_error")} style={styles.error} /> : null}
          {shown?.length === 0 ? (
            <EmptyState icon={Armchair} title={t("tbl_empty")} />
          ) : (
            <TableGrid
              held={held}
              guests={guests}
              tables={shown ?? []}
              selected={selectedId}
              onSelect={select}
              onBeside={() => hideKeyboardOr(closeSheet)}
            />
          )}
        </View>
        {/* Rendered here on narrow screens, too. So text that is typed in the sheet survives a
            rotation of the tablet. */}
        {sheet ?? (hasSideColumn ? <SideColumn foot={foot}>{filters}</SideColumn> : null)}
      </View>
      {hasSideColumn ? null : foot}
    </ScreenWithDrawerMenu>
  );
}

const styles = StyleSheet.create({
  columns: { flex: 1, flexDirection: "row" },
  map: { flex: 1 },
  error: { margin: 12, marginBottom: 0 },
});
