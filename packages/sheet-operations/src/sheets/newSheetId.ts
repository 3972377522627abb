import type { InstructionContext } from "../context/InstructionContext.ts";

/**
 * Returns a random id for a new sheet, so that no other user gives another sheet the same id at the same time. Windows
 * identify the sheet that they show by it. Returns `undefined` if the id is in use: then the next free number applies.
 */
export function newSheetId({ host, model }: InstructionContext) {
  // Other programs support ids up to 65534. This range leaves space for sheets that they add.
  const sheetId = Number.parseInt(host.newId().slice(1, 5), 16) >> 1;
  const isFree = sheetId > 0 && model.workbook.sheets.sheet.every((entry) => entry.sheetId !== sheetId);
  return isFree ? { rollbackData: { sheetId } } : undefined;
}
