import {
  firstNonNull,
  isRecord,
  readList,
  readNumber,
  readOptionalNumber,
  readText,
  readWhole,
} from "../../base/reading";
import { roundHalfUp } from "../../base/rounding";

/** A place where the merchant wants documents to be printed, such as the bar. */
export type PrintDestination = {
  id: number;
  name: string;
  /** What the place is used for, in lower case, such as "kitchen". */
  role: string;
  copies: number;
  templateType: string;
  selected: boolean;
  receiptTemplateId: number | null;
};

/**
 * Reads the print destinations, as the backend sent them or as they are stored. Entries without an
 * id are left out.
 */
export function readPrintDestinations(list: unknown): PrintDestination[] {
  return readList(list)
    .map(readDestination)
    .filter((destination) => destination !== null);
}

function readDestination(entry: unknown): PrintDestination | null {
  const id = isRecord(entry) ? readNumber(entry.id) : Number.NaN;
  if (!isRecord(entry) || !Number.isFinite(id)) return null;
  const template = readOptionalNumber(entry.receiptTemplateId);
  return {
    id: roundHalfUp(id),
    name: readText(entry.name).trim(),
    role: readText(entry.role).trim().toLowerCase(),
    copies: Math.max(1, readWhole(entry.copies)),
    templateType: readText(firstNonNull(entry, "templateType", "template_type")).trim(),
    selected: entry.selected === true,
    receiptTemplateId: template === null ? null : roundHalfUp(template),
  };
}
