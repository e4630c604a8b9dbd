/** Runs the tests of `reportSaleChange.test.ts` with a backend that answers in other words. */

import { wording } from "../../../demo/otherWords";
import "./reportSaleChange.test";

wording.isOther = true;
