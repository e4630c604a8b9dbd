/** The ids of the data that each new device starts with. */

export const DEMO_BRANCH_ID = "B001";
export const DEMO_BRANCH_NAME = "Kopi Lembayung Kemang";
export const DEMO_TERMINAL_ID = "T001";

/** A branch that uses Australian dollars, for tests. */
export const AUD_TEST_BRANCH_ID = "B004";

/** The open shift on a device that only runs the demo. */
export const DEMO_SHIFT_ID = "seed-shift-pagi";

/** The built-in owner account. */
export const ADMIN_ID = "u-admin";

export const DEMO_CASHIER_ID = "u-kasir";
