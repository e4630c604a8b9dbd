/**
 * Passes the loaded value to `onLoaded`, unless the returned function has been called by then.
 * Return that function from an effect, so that a late result is ignored. To only load and show
 * something, use `useRequest`.
 */
export function whenLoaded<T>(loading: Promise<T>, onLoaded: (loaded: T) => unknown): () => void {
  let isWanted = true;
  void loading.then((loaded) => isWanted && onLoaded(loaded));
  return () => {
    isWanted = false;
  };
}
