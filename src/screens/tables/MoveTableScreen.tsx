/*
 * Pairs an occupied table with an empty one and moves everything at once, so there are no dishes
 * to choose. The source and target are derived on each render from the loaded tables and the
 * cashier's choices. `move` checks both, asks about the target, calls `moveTable` and then reads
 * the tables again. Unlike the screen for single dishes, it leaves the button enabled without a
 * full choice and explains in a warning what is missing.
 */
import { fillPlaceholders } from "../../base/i18n/fillPlaceholders";
import { moveTable } from "../../shop/moves/moveTable";
import {
  findFreeTableNo,
  findTableByNumber,
  listEmptyTables,
  loadTablesForMoves,
} from "../../shop/orders/openTables";
import { AppText } from "../../ui/AppText";
import { ChoiceGrid } from "../../ui/ChoiceGrid";
import { ErrorRow } from "../../ui/ErrorRow";
import { joinTexts } from "../../ui/joinTexts";
import { LoadingPlaceholder } from "../../ui/LoadingPlaceholder";
import { Panel } from "../../ui/Panel";
import { TotalRow } from "../../ui/TotalRow";
import { colors, rp, useIsWide } from "../../ui/theme";
import { useBusy } from "../../ui/useBusy";
import { useFreshData } from "../../ui/useFreshData";
import { useLang } from "../../ui/useLang";
import { useStateFor } from "../../ui/useStateFor";
import { openRoute, useRouteParams } from "../navigation";
import { confirmTableUse } from "./confirmTableUse";
import { MoveLayout, StepTitle } from "./MoveLayout";
import { openTableOrder } from "./openTableOrder";
import { sectionName, tableStateNote } from "./tableTexts";
import { useTableRefresh } from "./useTableRefresh";

/** Moves all orders of a table to another table. */
export function MoveTableScreen() {
  const { t } = useLang();
  const wide = useIsWide();
  const params = useRouteParams<"MoveTable">();
  const { data, hasFailed, readAgain } = useFreshData(loadTablesForMoves);
  useTableRefresh(readAgain);
  // null if neither the cashier nor the calling screen has chosen a table. The screen then
  // preselects one, if any is suitable.
  const [wantedSource, setWantedSource] = useStateFor<string | null>(params, params?.from ?? null);
  const [wantedTarget, setWantedTarget] = useStateFor<string | null>(params, null);
  const [done, setDone] = useStateFor(params, "");
  const [warning, setWarning] = useStateFor(params, "");
  const [isMoving, run] = useBusy();

  const sourceTables = data?.open ?? [];
  const targets = data ? listEmptyTables(data) : [];
  // Only null leads to the preselection. Any other value has to match a listed table, or there is
  // no source and its panel is left out.
  const source =
    wantedSource === null ? sourceTables[0] : findTableByNumber(sourceTables, wantedSource);
  // Just a number, not yet checked against `targets`; `move` does that, whereas `openCashier` uses
  // it as it is.
  const target = wantedTarget ?? findFreeTableNo(targets);

  const move = () =>
    run(async () => {
      if (!source) return setWarning(t("mov_warn_src"));
      // Looks the number up among the empty tables of the last read, so a table that has since
      // been filled is turned down once the list shows it.
      const targetTable = findTableByNumber(targets, target);
      if (!targetTable) return setWarning(t("mov_warn_dst"));
      setWarning("");
      // Asked for each target, whatever its state. A refusal keeps both choices and stores
      // nothing.
      if (!(await confirmTableUse(targetTable))) return;
      try {
        const total = await moveTable(source.number, target);
        // null is treated as a source that has nothing to move, so no success message appears. The
        // return still passes through `finally`, which refreshes the outdated list.
        if (total === null) return setWarning(t("mov_warn_src"));
        const placeholders = { table: source.number, total: rp(total), to: target };
        setDone(fillPlaceholders(t("mov_table_done"), placeholders));
        // Chooses no table after the move. Otherwise a second tap would move other guests.
        setWantedSource("");
        // Keeps the new table chosen even if it was only preselected. Otherwise the reread would
        // preselect another free table, and `openCashier` would open that one instead of the moved
        // order.
        setWantedTarget(target);
      } catch {
        setWarning(t("shift_db_error"));
      } finally {
        readAgain();
      }
    });
  // Opens the order of the target, which after a move is the table with the moved guests. Without
  // a target, the cashier screen opens by itself.
  const openCashier = () => (target ? openTableOrder(target) : openRoute("Cashier"));

  const hint = <AppText color={colors.muted}>{t("mov_hint_table")}</AppText>;
  return (
    <MoveLayout
      title={t("title_move_table")}
      from={
        <>
          {wide ? null : hint}
          <StepTitle text={t("mov_from_label")} />
          {hasFailed ? <ErrorRow text={t("shift_db_error")} /> : null}
          {data || hasFailed ? null : <LoadingPlaceholder width="100%" height={48} />}
          {data && sourceTables.length === 0 ? (
            <AppText size={15} color={colors.muted}>
              {t("mov_warn_nosrc")}
            </AppText>
          ) : null}
          <ChoiceGrid
            options={sourceTables.map(({ number }) => ({ value: number, label: number }))}
            value={source?.number ?? ""}
            perRow={5}
            onChange={(number) => {
              setWantedSource(number);
              // A new source starts another move, so the message about the last one goes. Choosing
              // a target clears only the warning.
              setDone("");
              setWarning("");
            }}
          />
          {source ? (
            <Panel
              title={joinTexts([
                `${t("c_table")} ${source.number}`,
                sectionName(source.section, t),
                source.guest || t("guestFallback"),
              ])}
            >
              <TotalRow
                label={t("mov_card_items")}
                amount={fillPlaceholders(t("mov_items_unit"), { n: source.items })}
              />
              <TotalRow strong label={t("mov_total_run")} amount={source.total} />
            </Panel>
          ) : null}
          {wide ? hint : null}
        </>
      }
      to={
        <>
          <StepTitle text={t("mov_to_label")} />
          <ChoiceGrid
            options={targets.map(({ number, state }) => ({
              value: number,
              label: number,
              ...(state === "dipesan" && { note: tableStateNote(state, t) }),
            }))}
            value={target}
            perRow={3}
            onChange={(number) => {
              setWantedTarget(number);
              setWarning("");
            }}
          />
        </>
      }
      done={done}
      warning={warning}
      action={t("mov_do_table")}
      onMove={move}
      isMoving={isMoving}
      onCashier={openCashier}
    />
  );
}
