import { useCallback, useEffect, useState } from "react";
import type { TextKey } from "../../base/i18n/lookup";
import { canShowPicture } from "../../shop/menu/catalogueImages";
import {
  downloadImage,
  loadManagedMenu,
  type ManagedDish,
  persistMenu,
} from "../../shop/menu/managedMenu";
import { subscribeMenuChanges } from "../../shop/menu/menuChanges";
import { onPulled } from "../../sync/pull/pullMaster";
import { useBusy } from "../../ui/useBusy";
import { useFreshData } from "../../ui/useFreshData";
import { useRequestSignal } from "../../ui/useRequestSignal";

export type ImageState = "ok" | "downloading" | "missing";

type Message = { tone: "amber" | "green" | "red"; text: TextKey };

/**
 * The branch's dishes for the menu management screen, with the state of their pictures. `markSold`
 * marks a dish as sold out or available.
 */
export function useManagedMenu() {
  const { data, hasFailed, readAgain } = useFreshData(loadManagedMenu);
  const [dishes, setDishes] = useState<readonly ManagedDish[] | null>(null);
  const [states, setStates] = useState<ReadonlyMap<string, ImageState>>(new Map());
  const [message, setMessage] = useState<Message | null>(null);
  const [busy, run] = useBusy();
  const nextSignal = useRequestSignal();
  useEffect(() => setDishes(data), [data]);
  useEffect(() => onPulled(readAgain), [readAgain]);
  useEffect(() => subscribeMenuChanges(readAgain), [readAgain]);

  const setState = useCallback(
    (id: string, state: ImageState) => setStates((before) => new Map(before).set(id, state)),
    [],
  );
  const stateOf = ({ id, imageUrl }: ManagedDish): ImageState =>
    states.get(id) ?? (canShowPicture(imageUrl) ? "ok" : "missing");

  const markSold = useCallback(async (id: string, soldOut: boolean) => {
    const showSoldOut = (mark: boolean) =>
      setDishes(
        (before) =>
          before?.map((dish) => (dish.id === id ? { ...dish, soldOut: mark } : dish)) ?? null,
      );
    showSoldOut(soldOut);
    setMessage(null);
    try {
      await persistMenu(id, soldOut);
    } catch {
      // The change couldn't be stored, so the switch returns to its old position.
      showSoldOut(!soldOut);
      setMessage({ tone: "red", text: "shift_db_error" });
    }
  }, []);

  const download = useCallback(
    async (id: string) => {
      setState(id, "downloading");
      setMessage({ tone: "amber", text: "menu.downloading" });
      const hasLoaded = await downloadImage(id);
      setState(id, hasLoaded ? "ok" : "missing");
      setMessage(
        hasLoaded
          ? { tone: "green", text: "menu.imgUrlOk" }
          : { tone: "red", text: "menu.imgFail" },
      );
    },
    [setState],
  );
  const downloadAll = () =>
    run(async () => {
      const missing = dishes?.filter((dish) => stateOf(dish) === "missing") ?? [];
      if (missing.length === 0) setMessage({ tone: "green", text: "menu.imgAllOk" });
      const signal = nextSignal();
      for (const { id } of missing) {
        if (signal.aborted) return;
        await download(id);
      }
    });
  const missPicture = useCallback((id: string) => setState(id, "missing"), [setState]);
  return {
    dishes,
    hasFailed,
    message,
    busy,
    stateOf,
    markSold,
    download,
    downloadAll,
    missPicture,
  };
}
