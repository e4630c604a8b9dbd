import { type Dispatch, type SetStateAction, useCallback, useState } from "react";

/**
 * Like `useState`, for one owner: a bill, a member or a sale. When `owner` changes, the state
 * starts again with `initial`. Updates that arrive late for the previous owner are ignored.
 */
export function useStateFor<T>(owner: unknown, initial: T): [T, Dispatch<SetStateAction<T>>] {
  const [ownedState, setOwnedState] = useState({ owner, value: initial });
  const isOwn = Object.is(ownedState.owner, owner);
  if (!isOwn) setOwnedState({ owner, value: initial });
  const setValue = useCallback<Dispatch<SetStateAction<T>>>(
    (next) =>
      setOwnedState((current) => {
        if (!Object.is(current.owner, owner)) return current;
        const value = next instanceof Function ? next(current.value) : next;
        return Object.is(value, current.value) ? current : { owner, value };
      }),
    [owner],
  );
  return [isOwn ? ownedState.value : initial, setValue];
}
