import type { InstructionContext } from "../context/InstructionContext.ts";

/**
 * Gives a new sheet a number that no other user gives to one at the same time: pages know by it which sheet they show.
 * Without one, it would get the next free number.
 */
export function newSheetId({ host, model }: InstructionContext) {
  // Other programs take numbers up to 65534, so this leaves enough for what counts on from there.
  const sheetId = Number.parseInt(host.newId().slice(1, 5), 16) >> 1;
  const isFree = sheetId > 0 && model.workbook.sheets.sheet.every((entry) => entry.sheetId !== sheetId);
  return isFree ? { rollbackData: { sheetId } } : undefined;
}
