/*
 * Opens databases through the Expo code with write-ahead logging. Browser tabs and page reloads
 * don't exist here, so those two functions have fixed answers.
 */
import type { IsOpenInOtherTab, OpenDatabase, ReloadPageIfOpeningFailed } from "./database.types";
import { openExpoDatabase } from "./expoDatabase";

export const openDatabase: OpenDatabase = (name) =>
  openExpoDatabase(name, "PRAGMA journal_mode = WAL");

export const isOpenInOtherTab: IsOpenInOtherTab = () => false;

export const reloadPageIfOpeningFailed: ReloadPageIfOpeningFailed = async () => {};
