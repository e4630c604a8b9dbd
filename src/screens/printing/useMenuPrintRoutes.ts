import { useCallback, useEffect, useRef, useState } from "react";
import {
  countDishes,
  DEFAULT_MENU_PRINT,
  loadMenuPrint,
  type MenuPrintRoute,
  type PrinterKind,
  saveMenuPrint,
  withDishCounts,
} from "../../shop/printing/menuRoutes";
import { persistRoutes } from "../../shop/printing/saveMenuRoutes";

type Routes = readonly MenuPrintRoute[];

/**
 * Returns the menu's groups with their printer stations, and a function that gives a group another
 * station.
 */
export function useMenuPrintRoutes(): [Routes, (id: string, station: PrinterKind) => void] {
  const [routes, setRoutes] = useState(DEFAULT_MENU_PRINT.routes);
  /**
   * False until the device has tried to load the stored choices. A choice before that would
   * overwrite them.
   */
  const isLoaded = useRef(false);
  const latest = useRef(DEFAULT_MENU_PRINT);

  const show = useCallback((next: Routes) => {
    latest.current = { ...latest.current, routes: next };
    setRoutes(next);
    void saveMenuPrint(latest.current);
  }, []);
  const apply = useCallback(
    () => void persistRoutes(latest.current.routes, latest.current.opts),
    [],
  );

  useEffect(() => {
    let isShown = true;
    void (async () => {
      const stored = await loadMenuPrint();
      if (!isShown) return;
      isLoaded.current = true;
      if (!stored) return;
      latest.current = stored;
      show(stored.routes);
      // Applies the choices each time the screen opens, because a pull may have changed the dishes'
      // stations.
      apply();
      const counts = await countDishes();
      if (isShown) show(withDishCounts(latest.current.routes, counts));
    })();
    return () => {
      isShown = false;
    };
  }, [show, apply]);

  const choose = (id: string, station: PrinterKind) => {
    if (!isLoaded.current) return;
    show(latest.current.routes.map((route) => (route.id === id ? { ...route, station } : route)));
    apply();
  };
  return [routes, choose];
}
