/** Makes the hashes of `session/pinHash.ts` many times faster than JavaScript can on a tablet. It may throw. */
export type PinHasher = { hash: (pin: string, salt: string, rounds: number) => string };
