import { useCallback, useEffect, useRef } from "react";
import { getBranchId } from "../../session/binding";
import { FALLBACK_MENU } from "../../shop/menu/fallbackMenu";
import { loadCatalogue } from "../../shop/menu/loadCatalogue";
import { subscribeMenuChanges } from "../../shop/menu/menuChanges";
import { type MenuView, toMenuView } from "../../shop/menu/menuView";
import { refreshTillSettings } from "../../shop/orders/tillSettings";
import { onPulled, pullMaster } from "../../sync/pull/pullMaster";
import { useFreshData } from "../../ui/useFreshData";

const BUILT_IN_MENU = toMenuView(FALLBACK_MENU, true);

/**
 * The menu as last read. Each new order opens a new cashier screen, which shows this menu until it
 * has read its own.
 */
let lastRead: { branchId: string; text: string; menu: MenuView } | null = null;

const getLastMenu = () => (lastRead?.branchId === getBranchId() ? lastRead.menu : null);

/** Reads the menu from the database. Returns the same object as before if nothing has changed. */
async function readMenu(): Promise<MenuView> {
  const branchId = getBranchId();
  // Refreshes the tax and price settings first, so that totals don't change after the first dish
  // was added.
  const [, items] = await Promise.all([refreshTillSettings(), loadCatalogue()]);
  const text = JSON.stringify(items);
  if (lastRead?.branchId !== branchId || lastRead.text !== text) {
    lastRead = { branchId, text, menu: toMenuView(items) };
  }
  return lastRead.menu;
}

/**
 * The branch's menu. While it is being read, this is the menu that was read last; null if there is
 * none. If the device has no menu yet, it is pulled from the backend once. If the menu can't be
 * read at all, a built-in example is returned.
 */
export function useMenu(): MenuView | null {
  const hasPulled = useRef(false);
  const load = useCallback(async () => {
    const menu = await readMenu();
    if (menu.items.length > 0 || hasPulled.current) return menu;
    hasPulled.current = true;
    await pullMaster(["menu", "branchmenu"]).catch(() => null);
    return readMenu();
  }, []);
  const { data, hasFailed, readAgain } = useFreshData(load);
  useEffect(() => onPulled(readAgain), [readAgain]);
  useEffect(() => subscribeMenuChanges(readAgain), [readAgain]);
  return data ?? getLastMenu() ?? (hasFailed ? BUILT_IN_MENU : null);
}
