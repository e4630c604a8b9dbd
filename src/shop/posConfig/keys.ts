/** The keys under which the store has the terminal's settings from the backend. */

/**
 * The stock settings from the backend, and those that staff set on the stock screen. Write them
 * with `updateJSON`, so that the other fields are kept.
 */
export const STOCK_OPTIONS_KEY = "tamboru.stock.opts";
/**
 * The table timer's settings, which staff can change. The backend only provides the first values.
 */
export const TABLE_TIMER_CFG_KEY = "tamboru.tabletimer.config";
export const MEMBER_LOOKUP_KEY = "tamboru.member.lookup";
export const POS_FLAGS_KEY = "tamboru.pos.flags";
export const DELIVERY_FEE_KEY = "tamboru.pos.deliveryFee";
/**
 * The rounding step that the backend has set for this terminal, stored as `{ step }`. `step` is
 * null if it has set none.
 */
export const ROUNDING_STEP_KEY = "tamboru.pos.roundingStep";
export const WORKFORCE_KEY = "tamboru.pos.workforce";
export const PRINT_DESTINATIONS_KEY = "tamboru.pos.printDestinations";
export const PAYMENT_TABS_KEY = "tamboru.pos.paymentTabs";
export const PROMO_KEY = "tamboru.pos.promo";
export const AUTO_PRINT_KEY = "tamboru.pos.autoPrint";
export const REQUIRE_PROOF_KEY = "tamboru.pos.requireProof";
export const PAYMENT_METHODS_KEY = "tamboru.pos.paymentMethods";
