import type { TerminalTag } from "./device/terminalTag";
import type { MerchantType } from "./merchantType";
import type { PinRecord } from "./pinHash";

/** The signed-in staff member, with the terminal that they use. */
export type Session = {
  name?: string;
  username?: string;
  /** The role as the backend names it, such as "Merchant Owner". `normalizeRole` reads it. */
  role?: string;
  userId?: string;
  branchId?: string;
  terminalId?: string;
  terminalCode?: string;
  terminalName?: string;
  terminalTag?: string;
  deviceId?: string;
  merchantName?: string;
  outlet?: string;
  shift?: string;
  clockIn?: string;
  cash?: number;
  /** ISO time of the sign-in. */
  loginAt?: string;
  /** The user has signed in without the backend. Such a session has no tokens. */
  offline?: boolean;
  /**
   * "owner:" and the id of the owner whose PIN has approved the sign-in. This can be the signed-in
   * user.
   */
  approvedBy?: string;
  /**
   * How many wrong PINs were sent to the backend as the user's own since the sign-in. The backend
   * counts them against the user.
   */
  wrongPins?: number;
} & SessionSecrets;

/**
 * The tokens for requests to the backend. They are never stored together with the rest of the
 * session.
 */
type SessionSecrets = {
  authToken?: string;
  refreshToken?: string;
  /** Used as the access token if there is none. */
  authKey?: string;
};

/** The terminal to which this device is bound. */
export type TerminalBinding = {
  terminalId: string;
  terminalCode: string;
  branchId: string;
  branchName: string;
  merchantName: string;
  merchantType: MerchantType;
  tag: TerminalTag;
  /** On a customer display: the id of the cashier terminal whose orders it shows. */
  pairedKasirId?: string;
  /** On a cashier terminal: the id of its customer display. */
  pairedViewId?: string;
  deviceId?: string;
  boundAt: string;
};

export type GrantIds = { userId: string; terminalId: string; deviceId: string };

/**
 * The right of a user to sign in without the backend, on one terminal and one device, for some
 * days. Access checks use it, too: a signed-in user whose grant has expired is usually denied what
 * needs an access right.
 */
export type OfflineGrant = GrantIds & {
  staffPinHash: PinRecord;
  grantedAt: string;
  expiresAt: string;
  /** The version number of the user's PIN in the backend; 0 if unknown. */
  pinVersion: number;
};
