/**
 * Makes the same hashes as `session/pinHash.ts`, but many times faster than JavaScript on a tablet.
 * May throw.
 */
export type NativePinHasher = { hash: (pin: string, salt: string, rounds: number) => string };
