import { isSameName } from "@zorvy/formulas";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { sheetIndexByName } from "../references/sheetIndexByName.ts";
import type { ReferenceChange } from "./ReferenceChange.ts";

/** Returns the change of references when a sheet is renamed. */
export function sheetRenaming(oldName: string, newName: string): ReferenceChange {
  const renamed = (name: string | undefined) => (isSameName(name, oldName) ? newName : name);
  return {
    reference(old) {
      const [reference, reference2] = [renamed(old.reference), renamed(old.reference2)];
      const stays = old.workbook || (reference === old.reference && reference2 === old.reference2);
      return stays ? old : { ...old, reference, reference2 };
    },
  };
}

/**
 * Returns the change of references when a sheet is deleted. If a reference over several sheets begins or ends there, it
 * is shortened.
 */
export function sheetRemoval(model: SpreadsheetModel, sheet: number): ReferenceChange {
  const names = model.workbook.sheets.sheet.map(({ name }) => name);
  return {
    reference(old) {
      const ends = [old.reference, old.reference2 ?? old.reference];
      const end = old.workbook ? -1 : ends.findIndex((name) => isSameName(name, names[sheet]));
      if (end < 0) return old;
      const other = sheetIndexByName(model, ends[1 - end]!) ?? sheet;
      if (other === sheet) return null;
      const [reference, last] = ends.with(end, names[sheet + Math.sign(other - sheet)]);
      return { ...old, reference, reference2: isSameName(reference, last) ? undefined : last };
    },
  };
}
