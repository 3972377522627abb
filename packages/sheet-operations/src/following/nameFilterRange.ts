import { isSameName } from "@zorvy/formulas";
import { FILTER_NAME, filterReference } from "@zorvy/instructions";
import type { DefinedNameNode, SpreadsheetModel } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { EditedField } from "./EditedField.ts";

const NAMES = ["workbook", "definedNames", "definedName"];

/** Returns the hidden defined name of a sheet's filter. Files of some programs don't have it. */
export function filterNameOf(context: InstructionContext, sheet: number): EditedField<DefinedNameNode> | undefined {
  const names = new EditedField(context, NAMES).each<DefinedNameNode>("*");
  return names.find(({ value }) => value.localSheetId === sheet && isSameName(value.name, FILTER_NAME));
}

/**
 * Updates the hidden defined name of a sheet's filter, which other programs read instead of the filter's range. It
 * isn't adjusted like a formula, because that would move it differently when cells are cut.
 */
export function nameFilterRange(context: InstructionContext, sheet: number): void {
  const own = filterNameOf(context, sheet);
  const ref = filterReference(context.model, sheet);
  if (ref === undefined) own?.remove();
  else if (own) own.at("v_").set(ref);
  else context.append(NAMES, { name: FILTER_NAME, localSheetId: sheet, hidden: true, v_: ref });
}

/** Restores these names on all sheets after instructions of other users were applied, if they were correct before. */
export function nameFilterRanges(context: InstructionContext): void {
  if (!areFiltersNamed(context.before) || areFiltersNamed(context.model)) return;
  for (const sheet of context.model.worksheet.keys()) {
    // Several users may have added one at the same time.
    for (let own = filterNameOf(context, sheet); own; own = filterNameOf(context, sheet)) own.remove();
    nameFilterRange(context, sheet);
  }
}

function areFiltersNamed(model: SpreadsheetModel): boolean {
  const names = model.workbook.definedNames.definedName.filter(({ name }) => isSameName(name, FILTER_NAME));
  return model.worksheet.every(
    (_, sheet) => names.find(({ localSheetId }) => localSheetId === sheet)?.v_ === filterReference(model, sheet),
  );
}
