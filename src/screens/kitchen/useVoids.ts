import { useCallback, useState } from "react";
import { addVoid, type VoidNews } from "../../shop/kitchen/voidedDishes";

/** What no cook has seen yet. It stays while another screen is open. */
let unseen: readonly VoidNews[] = [];

export function useVoids() {
  const [voids, setVoids] = useState(unseen);
  const change = useCallback((next: readonly VoidNews[]) => {
    unseen = next;
    setVoids(next);
  }, []);
  const add = useCallback((news: VoidNews) => change(addVoid(unseen, news)), [change]);
  const clear = useCallback(() => change([]), [change]);
  return { voids, add, clear };
}
