import { useState } from "react";
import { withTimeout } from "../../base/withTimeout";
import { pullMaster } from "../../sync/pull/pullMaster";

/** Nobody waits longer to give money back. */
const PATIENCE_MS = 2500;

const pullSales = () => withTimeout(pullMaster(["sales"]), PATIENCE_MS).catch(() => null);

/** To be awaited before an amount to give back is shown: another till may have done it. What comes later still counts. */
export const useLatestSales = (): Promise<unknown> => useState(pullSales)[0];
