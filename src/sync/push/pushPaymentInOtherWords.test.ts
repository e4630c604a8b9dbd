/** Runs the tests of `pushPayment.test.ts` with a backend that answers in other words. */

import { wording } from "../../../demo/otherWords";
import "./pushPayment.test";

wording.isOther = true;
