import type { TerminalTag } from "./device/terminalTag";
import type { MerchantType } from "./merchantType";
import type { PinRecord } from "./pinHash";

/** The staff member who is signed in. */
export type Session = {
  name?: string;
  username?: string;
  /** "Merchant Owner" or "Merchant Staff". */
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
  /** Signed in without the backend; such a session has no tokens. */
  offline?: boolean;
  /** "owner:" and the id of the owner whose PIN confirmed the sign-in. */
  approvedBy?: string;
  /** How many wrong PINs the backend has counted against them since. */
  wrongPins?: number;
} & SessionSecrets;

/** What gives access to the backend. It is never stored with the record. */
type SessionSecrets = {
  authToken?: string;
  refreshToken?: string;
  /** Serves as the access token when there is none. */
  authKey?: string;
};

/** The terminal of a branch that this device was installed as. */
export type TerminalBinding = {
  terminalId: string;
  terminalCode: string;
  branchId: string;
  branchName: string;
  merchantName: string;
  merchantType: MerchantType;
  tag: TerminalTag;
  /** On a customer display: the cashier terminal that it follows. */
  pairedKasirId?: string;
  /** On a cashier terminal: the display that follows it. */
  pairedViewId?: string;
  deviceId?: string;
  boundAt: string;
};

export type GrantIds = { userId: string; terminalId: string; deviceId: string };

/** The right of one user to sign in without the backend, on one terminal with one device. */
export type OfflineGrant = GrantIds & {
  staffPinHash: PinRecord;
  grantedAt: string;
  expiresAt: string;
  /** The backend's count of the user's PINs when the grant was made. */
  pinVersion: number;
};
