/**
 * The ids of the built-in data: two users, and the demo data of a device that isn't connected to a
 * merchant.
 */

export const DEMO_BRANCH_ID = "B001";
export const DEMO_BRANCH_NAME = "Kopi Lembayung Kemang";
export const DEMO_TERMINAL_ID = "T001";

/** A demo branch that uses Australian dollars, to try the app in another currency. */
export const AUD_TEST_BRANCH_ID = "B004";

/** The demo shift, in which users of the demo can sell without opening a shift themselves. */
export const DEMO_SHIFT_ID = "seed-shift-pagi";

/** The built-in owner account. */
export const ADMIN_ID = "u-admin";

export const DEMO_CASHIER_ID = "u-kasir";
