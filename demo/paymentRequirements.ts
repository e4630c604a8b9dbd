/*
 * Switches on or off what the tills must ask for with a payment. Each entry knows where its
 * setting lies in a branch's `posConfig`, so the route and the page need only the entry's name.
 * The route changes the branches' settings in place, and `isPaymentRequirementOn` reads them from
 * there.
 */
import { readRecord, readText } from "../src/base/reading";
import type { Branch } from "./branches";
import type { Merchant } from "./merchant";
import { ok, type Route, refuse } from "./route";

type PaymentRequirement = {
  label: string;
  get(branch: Branch): boolean;
  set(branch: Branch, isOn: boolean): void;
};

/**
 * What a branch can require for each payment, such as a manager's PIN. Buttons on the demo page
 * switch these requirements on or off in all branches.
 */
export const PAYMENT_REQUIREMENTS: Readonly<Record<string, PaymentRequirement>> = {
  requirePinForPayment: {
    label: "A manager's PIN",
    get: ({ posConfig }) => posConfig.posBehaviorSettings.requirePinForPayment,
    set({ posConfig }, isOn) {
      posConfig.posBehaviorSettings.requirePinForPayment = isOn;
    },
  },
  requirePaymentProof: {
    label: "A photo",
    get: ({ posConfig }) => posConfig.requirePaymentProof,
    set({ posConfig }, isOn) {
      posConfig.requirePaymentProof = isOn;
    },
  },
};

/**
 * One branch without the requirement is enough for false. A merchant without branches gives true.
 */
export const isPaymentRequirementOn = ({ get }: PaymentRequirement, { branches }: Merchant) =>
  branches.every(get);

export const paymentRequirementRoute: Route = {
  method: "POST",
  path: "demo/demand",
  handle({ body }, { branches }) {
    const { name, isOn } = readRecord(body);
    // `Object.hasOwn` keeps out inherited names such as `toString`, which a plain lookup would
    // find.
    const requirement =
      Object.hasOwn(PAYMENT_REQUIREMENTS, readText(name)) && PAYMENT_REQUIREMENTS[readText(name)];
    if (!requirement) {
      return refuse(
        400,
        "DEMAND_UNKNOWN",
        `One of: ${Object.keys(PAYMENT_REQUIREMENTS).join(", ")}.`,
      );
    }
    // Anything but a real `true` switches the requirement off, even the text "true".
    for (const branch of branches) requirement.set(branch, isOn === true);
    return ok({ name, isOn: isOn === true });
  },
};
