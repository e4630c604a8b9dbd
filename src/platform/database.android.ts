import type { IsOpenElsewhere, OpenDatabase, RenewEngine } from "./database.types";
import { openExpoDatabase } from "./expoDatabase";

export const openDatabase: OpenDatabase = (name) =>
  openExpoDatabase(name, "PRAGMA journal_mode = WAL");

export const isOpenElsewhere: IsOpenElsewhere = () => false;

export const renewEngine: RenewEngine = async () => {};
