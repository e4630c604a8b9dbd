/** Under which ids the device's first data stands. */

export const DEMO_BRANCH_ID = "B001";

/** The built-in owner account. */
export const ADMIN_ID = "u-admin";

export const DEMO_CASHIER_ID = "u-kasir";
