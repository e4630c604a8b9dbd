import { useCallback, useEffect, useRef, useState } from "react";
import {
  countDishes,
  loadMenuPrint,
  type MenuPrintRoute,
  type RouteStation,
  saveMenuPrint,
  USUAL_MENU_PRINT,
  withCounts,
} from "../../shop/printing/menuRoutes";
import { persistRoutes } from "../../shop/printing/persistRoutes";

type Routes = readonly MenuPrintRoute[];

/** The groups, and the way to send one to another station. */
export function useMenuPrint(): [Routes, (id: string, station: RouteStation) => void] {
  const [routes, setRoutes] = useState(USUAL_MENU_PRINT.routes);
  /** Until the stored choices are known, none may be written over them. */
  const isKnown = useRef(false);
  const latest = useRef(USUAL_MENU_PRINT);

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
      isKnown.current = true;
      if (!stored) return;
      latest.current = stored;
      show(stored.routes);
      // At each visit: a pull may have brought other stations since.
      apply();
      const counts = await countDishes();
      if (isShown) show(withCounts(latest.current.routes, counts));
    })();
    return () => {
      isShown = false;
    };
  }, [show, apply]);

  const choose = (id: string, station: RouteStation) => {
    if (!isKnown.current) return;
    show(latest.current.routes.map((route) => (route.id === id ? { ...route, station } : route)));
    apply();
  };
  return [routes, choose];
}
