/*
 * Combines the stored tables with the cashier's choices and derives the rest on each render: the
 * source, its rows, the target, the pieces to move and the summary. `move` hands these pieces to
 * `moveDishes`, keeps both tables chosen and reads the data again, so the remaining dishes come
 * from a fresh read and aren't subtracted here. `MoveLayout` places the two choosers and the
 * button, which stays disabled until there are pieces and a different target.
 */
import { StyleSheet, View } from "react-native";
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { loadTablesWithDishes, priceOfPieces, takePiecesOfRow } from "../../shop/moves/dishRows";
import { moveDishes } from "../../shop/moves/moveDishes";
import { findFreeTableNo, findTableByNumber } from "../../shop/orders/openTables";
import { ChoiceGrid } from "../../ui/ChoiceGrid";
import { EmptyState } from "../../ui/EmptyState";
import { ErrorRow } from "../../ui/ErrorRow";
import { Utensils } from "../../ui/icons";
import { joinTexts } from "../../ui/joinTexts";
import { LoadingPlaceholder } from "../../ui/LoadingPlaceholder";
import { Panel } from "../../ui/Panel";
import { colors, rp } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { useStateFor } from "../../ui/useStateFor";
import { openRoute, useRouteParams } from "../navigation";
import { confirmTableUse } from "./confirmTableUse";
import { MovableDishRow } from "./MovableDishRow";
import { MoveLayout, StepTitle } from "./MoveLayout";
import { sectionName, tableStateNote } from "./tableTexts";
import { useTableRefresh } from "./useTableRefresh";

/** Moves some of a table's dishes to another table. */
export function MoveItemsScreen() {
  const { t } = useLang();
  const params = useRouteParams<"MoveItems">();
  const { data, hasFailed, readAgain } = useFreshData(loadTablesWithDishes);
  useTableRefresh(readAgain);
  // null if neither the cashier nor the calling screen has chosen a table. The screen then
  // preselects one, if any is suitable.
  const [wantedSource, setWantedSource] = useStateFor<string | null>(params, params?.from ?? null);
  const [wantedTarget, setWantedTarget] = useStateFor<string | null>(params, null);
  /** How many pieces the cashier has chosen, by the id of the dish's row. */
  const [chosen, setChosen] = useStateFor<Readonly<Record<string, number>>>(params, {});
  const [done, setDone] = useStateFor(params, "");
  const [warning, setWarning] = useStateFor(params, "");
  // Tells why a source has no rows: after a move, its dishes have all gone; otherwise it had none
  // to begin with. Choosing another source clears it.
  const [hasMoved, setHasMoved] = useStateFor(params, false);
  const [isMoving, run] = useBusy();

  // A wanted table that has left the list gives no source instead of falling back to the first
  // one. After the last dish of table 5 is moved, the screen thus stays with table 5 and doesn't
  // offer the dishes of other guests.
  const sourceTables = data?.open ?? [];
  const source =
    wantedSource === null ? sourceTables[0] : findTableByNumber(sourceTables, wantedSource);
  // First the tables without an order on this device, then those where the dishes are added to an
  // order.
  const tables = data?.tables ?? [];
  // Tables with an order are taken out here because they are added from `sourceTables` below;
  // otherwise they would be listed twice. With tables 1, 2 and 3 and an order on 2, the targets
  // are 1, 3, 2.
  const tablesWithoutOrder = tables.filter(
    ({ number }) => !findTableByNumber(sourceTables, number),
  );
  // The fixed state also means that `move` asks no question about a reservation for these tables.
  const tablesWithOrder = sourceTables.map(({ number }) => ({ number, state: "terisi" as const }));
  const targets = tables.length === 0 ? [] : [...tablesWithoutOrder, ...tablesWithOrder];
  const targetNumber = wantedTarget ?? findFreeTableNo(targets);
  // The chosen number is looked up anew on each render. If a reread no longer lists it, there is
  // no target and the button is disabled.
  const target = targets.find(({ number }) => number === targetNumber);
  const targetName = target ? `${target.number} ${tableStateNote(target.state, t)}` : "";
  const rows = source?.rows ?? [];
  // Limits the choice to what the row still has: if 3 were chosen and a reread finds 2, it counts
  // as 2. A row without an entry counts as 0.
  const countOf = (row: (typeof rows)[number]) => Math.min(row.qty, chosen[row.id] ?? 0);
  const portions = rows.flatMap((row) => takePiecesOfRow(row, countOf(row)));
  // The grid hides the source, but both can still be the same table, for example if 7 was chosen
  // as target and then as source.
  const isSameTable = source !== undefined && source.number === target?.number;

  // Shared by the summary and the message after the move. `n` counts pieces, not rows: portions of
  // 2 and 1 give 3.
  const placeholders = {
    n: portions.reduce((sum, { line }) => sum + line.qty, 0),
    t: rp(priceOfPieces(portions)),
    f: source?.number ?? "",
    d: targetName,
  };
  // Compares by reference, which works because `targets` holds the very objects of
  // `tablesWithoutOrder` from the same render.
  const isMerge = target !== undefined && !tablesWithoutOrder.includes(target);
  const summarise = () => {
    if (portions.length === 0) return t("mov_empty_pick");
    if (!target) return t("mov_warn_dst");
    return fillPlaceholders(t("mov_pick_line"), {
      ...placeholders,
      m: isMerge ? t("mov_pick_merge") : "",
    });
  };

  // Uses the tables, portions and placeholders of the render that was tapped, so the final message
  // describes what was moved even though the choice is cleared before it shows.
  const move = () =>
    run(async () => {
      if (!source || !target) return;
      setDone("");
      setWarning("");
      // Refusing ends the move before anything is stored, and the chosen pieces stay chosen.
      if (target.state === "dipesan" && !(await confirmTableUse(target))) return;
      try {
        await moveDishes(portions, target.number);
        setDone(
          fillPlaceholders(t("mov_done_msg"), {
            ...placeholders,
            m: isMerge ? t("mov_done_merge") : "",
          }),
        );
        // Without pieces the button is disabled, so a further tap can't move more of the same
        // dishes.
        setChosen({});
        // Fixes both tables, even if they were only preselected. Left at null, the reread could
        // put another table in their place.
        setWantedSource(source.number);
        setWantedTarget(target.number);
        setHasMoved(true);
      } catch (error) {
        // An error's own message is shown if it has one; the general text covers an empty message
        // or a thrown value that isn't an `Error`.
        const reason = error instanceof Error ? error.message : "";
        setWarning(reason || t("shift_db_error"));
      } finally {
        // Runs after a failure too, so that the rows show what is stored now.
        readAgain();
      }
    });

  // Falls back to the wanted number, because the texts must still name a table that has just been
  // emptied and has no `source` any more.
  const number = source?.number ?? wantedSource ?? "";
  const emptyText = () => {
    if (sourceTables.length === 0 && !hasMoved) return t("mov_warn_nosrc");
    return hasMoved ? fillPlaceholders(t("mov_all_moved"), { from: number }) : t("mov_warn_src");
  };
  return (
    <MoveLayout
      title={t("title_move_items")}
      from={
        <>
          <StepTitle text={t("mov_step_src")} />
          {hasFailed ? <ErrorRow text={t("shift_db_error")} /> : null}
          {data || hasFailed ? null : <LoadingPlaceholder width="100%" height={48} />}
          <ChoiceGrid
            options={sourceTables.map((table) => ({ value: table.number, label: table.number }))}
            value={source?.number ?? ""}
            perRow={5}
            onChange={(table) => {
              setWantedSource(table);
              // The counts belong to the rows of the previous table.
              setChosen({});
              setHasMoved(false);
            }}
          />
          {source ? (
            <>
              <StepTitle
                text={fillPlaceholders(t("mov_step_items"), {
                  from: joinTexts([number, sectionName(source.section, t)]),
                })}
              />
              <Panel style={styles.rows}>
                {rows.map((row, index) => (
                  <View key={row.id} style={index > 0 && styles.line}>
                    <MovableDishRow
                      row={row}
                      chosen={countOf(row)}
                      onChange={(qty) => setChosen((current) => ({ ...current, [row.id]: qty }))}
                    />
                  </View>
                ))}
              </Panel>
            </>
          ) : data ? (
            <EmptyState icon={Utensils} title={emptyText()} />
          ) : null}
        </>
      }
      to={
        <>
          <StepTitle text={t("mov_step_dst")} />
          <ChoiceGrid
            options={targets
              .filter((table) => table.number !== source?.number)
              .map(({ number: value, state }) => ({
                value,
                label: value,
                note: tableStateNote(state, t),
              }))}
            value={target?.number ?? ""}
            perRow={3}
            onChange={setWantedTarget}
          />
        </>
      }
      done={done}
      warning={isSameTable ? fillPlaceholders(t("mov_same_table"), { from: number }) : warning}
      summary={summarise()}
      action={t("mov_do_items")}
      disabled={portions.length === 0 || !target || isSameTable}
      isMoving={isMoving}
      onMove={move}
      onCashier={() => openRoute("Cashier")}
    />
  );
}

const styles = StyleSheet.create({
  rows: { gap: 0, padding: 0, overflow: "hidden" },
  line: { borderTopWidth: 1, borderColor: colors.line },
});
