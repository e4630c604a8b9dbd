import { type Dispatch, type SetStateAction, useCallback, useState } from "react";

/**
 * Like `useState`, for one owner: a bill, a member or a sale. When `owner` changes, the state
 * starts again with `initial`. Updates that arrive late for the previous owner are ignored.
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
