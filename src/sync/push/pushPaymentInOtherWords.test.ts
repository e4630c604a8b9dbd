/** Runs the same tests with a backend that answers in other words. */

import { wording } from "../../../demo/otherWords";
import "./pushPayment.test";

wording.isOther = true;
