/** The staff member who is signed in. */
export type Session = {
  name?: string;
  username?: string;
  role?: "Merchant Owner" | "Merchant Staff";
  userId?: string;
  branchId?: string;
  terminalId?: string;
  terminalCode?: string;
  terminalName?: string;
  terminalTag?: string;
  deviceId?: string;
  merchantName?: string;
  /** ISO time of the sign-in. */
  loginAt?: string;
  /** Signed in without the backend; such a session has no tokens. */
  offline?: boolean;
};

/** The terminal of a branch that this device was installed as. */
export type TerminalBinding = {
  terminalId: string;
  terminalCode: string;
  branchId: string;
  branchName: string;
  merchantName: string;
  merchantType: string;
  tag: string;
  pairedKasirId?: string;
  pairedViewId?: string;
  deviceId?: string;
  boundAt: string;
};
