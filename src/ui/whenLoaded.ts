/**
 * For an effect: `take` gets what has loaded, unless the effect has ended by then. What is only read and shown is a
 * question for `useAnswer`.
 */
export function whenLoaded<T>(loading: Promise<T>, take: (loaded: T) => unknown): () => void {
  let isWanted = true;
  void loading.then((loaded) => isWanted && take(loaded));
  return () => {
    isWanted = false;
  };
}
