/*
 * Finds slicer caches that have lost their source or that no slicer uses, and removes them with
 * everything that depends on them. The names of the removed caches lead to the slicers, the names
 * of these slicers lead to the drawing anchors, and the cache names also lead to the defined
 * names. The steps therefore have to run in this order.
 */
import { isPlainObject } from "@zorvy/utils";
import type { PartNode, SpreadsheetModel } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { EditedField } from "./EditedField.ts";

type Definition = PartNode<"x14:CT_SlicerCacheDefinition">;

/**
 * Removes the slicers of deleted tables and pivot tables. Other programs report a file with such slicers as damaged.
 */
export function removeUnusedSlicers(context: InstructionContext): void {
  const caches = new EditedField(context, ["workbook"]).each<PartNode<"x14:CT_SlicerCache">>(
    "extLst.ext.*.x14:slicerCaches|x15:slicerCaches.slicerCache.*",
  );
  const sheets = new EditedField(context);
  const slicersOn = () =>
    sheets.each<PartNode<"x14:CT_Slicer">>("worksheet.*.extLst.ext.*.slicerList.slicer.*.slicers.slicer.*");
  const shown = new Set(slicersOn().map(({ value }) => value.cache));
  const hasSource = sourceTest(context.model);
  const unused = new Set<string | undefined>();
  for (const cache of caches) {
    const definition = cache.value.slicerCacheDefinition;
    // A cache without a loaded definition is kept, because nothing shows what it belongs to. Any
    // other needs both a source and a slicer on some sheet.
    if (!definition || (hasSource(definition) && shown.has(definition.name))) continue;
    unused.add(definition.name);
    cache.remove();
  }
  if (!unused.size) return;

  const gone = new Set<unknown>();
  for (const slicer of slicersOn()) {
    if (!unused.has(slicer.value.cache)) continue;
    // Drawings refer to a slicer by its own name, not by its cache, so these names are collected
    // for the search below.
    gone.add(slicer.value.name);
    slicer.remove();
  }
  for (const anchor of sheets.each("worksheet.*.drawing.wsDr.anchors.*"))
    if (isSlicerShown(anchor.value, gone)) anchor.remove();
  for (const name of sheets.each("workbook.definedNames.definedName.*")) if (unused.has(name.value.name)) name.remove();
}

function sourceTest({ workbook, worksheet }: SpreadsheetModel): (definition: Definition) => boolean {
  const tables = new Set(worksheet.flatMap((sheet) => sheet?.tableParts.tablePart.map(({ table }) => table?.id) ?? []));
  // Pivot table names can repeat on different sheets, so the key includes the sheet's id: "Sales"
  // on the sheet with id 3 becomes "3 Sales".
  const pivotTables = new Set(
    worksheet.flatMap((sheet, at) =>
      (sheet?.pivotTables ?? []).map(({ name }) => `${workbook.sheets.sheet[at]!.sheetId} ${name}`),
    ),
  );
  return ({ pivotTables: read, extLst }) => {
    const ids = extLst?.ext.flatMap(({ tableSlicerCache }) => tableSlicerCache?.tableId ?? []) ?? [];
    const names = read?.pivotTable.map(({ tabId, name }) => `${tabId} ${name}`) ?? [];
    // A slicer without both has a source that the model doesn't support.
    if (!ids.length && !names.length) return true;
    // One remaining source is enough, even if other tables of the cache are gone.
    return ids.some((id) => tables.has(id)) || names.some((name) => pivotTables.has(name));
  };
}

/** Whether a drawing shows one of these slicers. They are raw XML elements in a branch of alternate content. */
function isSlicerShown(held: unknown, names: ReadonlySet<unknown>): boolean {
  if (Array.isArray(held)) return held.some((item) => isSlicerShown(item, names));
  if (!isPlainObject(held)) return false;
  // The prefix is optional and the name must end there: `sle:slicer` matches, but `slicerList`
  // doesn't.
  if (/(^|:)slicer$/.test(`${held.t_ ?? held.__tag}`) && names.has(held.name)) return true;
  return Object.values(held).some((inner) => isSlicerShown(inner, names));
}
