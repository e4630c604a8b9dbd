import { type Dispatch, type SetStateAction, useCallback, useState } from "react";

/**
 * What is typed, chosen or told for one thing: a bill, a member, a sale. It begins anew when another one takes that
 * thing's place, and what comes late for the former one is dropped.
 */
export function useStateFor<T>(owner: unknown, initial: T): [T, Dispatch<SetStateAction<T>>] {
  const [held, setHeld] = useState({ owner, value: initial });
  const isOwn = Object.is(held.owner, owner);
  if (!isOwn) setHeld({ owner, value: initial });
  const setValue = useCallback<Dispatch<SetStateAction<T>>>(
    (next) =>
      setHeld((now) => {
        if (!Object.is(now.owner, owner)) return now;
        const value = next instanceof Function ? next(now.value) : next;
        return Object.is(value, now.value) ? now : { owner, value };
      }),
    [owner],
  );
  return [isOwn ? held.value : initial, setValue];
}
