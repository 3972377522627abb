import { limitRangeToGrid, type Range } from "@zorvy/ranges";
import { createFromObject, type NodeRecord, type PartNode, type SpreadsheetModel } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { hexOfColor } from "../styles/colors.ts";
import { findOrAdd } from "../styles/findOrAdd.ts";
import {
  buildDateCustomFilters,
  buildNumberCustomFilters,
  buildTextCustomFilters,
  type DateCondition,
  type NumberCondition,
  parseDateCondition,
  parseNumberCondition,
  parseTextCondition,
  type TextCondition,
} from "./conditions.ts";

export type FilterColumnNode = PartNode<"s:CT_FilterColumn">;

/** The conditions of a filter for one column. */
export interface FilterColumnModel {
  /** Relative to the filter's first column. */
  readonly column: number;
  /** The values that stay visible, as text. An empty string stands for empty cells. */
  readonly matchFilter?: { readonly textValues: ReadonlySet<string> };
  readonly numberFilter?: NumberCondition;
  readonly dateFilter?: DateCondition;
  readonly textFilter?: TextCondition;
  readonly dynamicNumberFilter?: { readonly type: string };
  /**
   * `type` is for example "lastWeek". `val` and `maxVal` are the period at the time when it was chosen, as serial
   * numbers.
   */
  readonly dynamicDateFilter?: { readonly type: string; readonly val: number; readonly maxVal: number };
  readonly topBottomFilter?: { readonly top: boolean; readonly percent: boolean; readonly val: number };
  readonly colorFilter?: ColorCondition;
}

/** A colour of the fill or of the text, as "#RRGGBB". Without `value`, matches cells that have none. */
export interface ColorCondition {
  readonly isCell: boolean;
  readonly value?: string;
}

/** Reads a column of a filter. `range` is that of the filter, and `path` contains the cells below the header. */
export function toFilterColumnModel(
  model: SpreadsheetModel,
  node: FilterColumnNode,
  range: Range,
): FilterColumnModel & { readonly path: Range } {
  const { colId: column = 0, filters, customFilters, dynamicFilter, top10, colorFilter } = node;
  const [top, left, bottom] = limitRangeToGrid(range);
  const { type = "", val, maxVal } = dynamicFilter ?? {};
  return {
    path: [top + 1, left + column, bottom, left + column],
    column,
    ...(filters && { matchFilter: { textValues: listedValuesOf(filters) } }),
    ...(customFilters && toConditions(customFilters)),
    ...(type.endsWith("Average") && { dynamicNumberFilter: { type } }),
    ...(val !== undefined && maxVal !== undefined && { dynamicDateFilter: { type, val, maxVal } }),
    ...(top10?.val !== undefined && {
      topBottomFilter: { top: top10.top ?? true, percent: !!top10.percent, val: top10.val },
    }),
    ...(colorFilter && { colorFilter: toColorCondition(model, colorFilter) }),
  };
}

/**
 * Creates the node for the conditions of a column. If there are several, only the first one is included. Adds the
 * format for a colour.
 */
export function toFilterColumn(context: InstructionContext, column: FilterColumnModel): FilterColumnNode {
  const filters = column.matchFilter && createValueFilters(column.matchFilter.textValues);
  return createFromObject("s:CT_FilterColumn", { colId: column.column, filters, ...toCondition(context, column) });
}

/** A string that no cell contains. It represents an empty list, which other programs report as damage. */
const NO_TEXT = "\ue000";

export function createValueFilters(texts: ReadonlySet<string>): PartNode<"s:CT_Filters"> {
  const filter = (texts.size ? [...texts].filter(Boolean) : [NO_TEXT]).map((val) => ({ val }));
  return createFromObject("s:CT_Filters", { filter, blank: texts.has("") || undefined });
}

export function listedValuesOf({ filter, blank }: PartNode<"s:CT_Filters">): Set<string> {
  const texts = filter.map(({ val = "" }) => val).filter((text) => text !== NO_TEXT);
  return new Set([...texts, ...(blank ? [""] : [])]);
}

/** Files also store the colour of text as a fill. */
export function toColorCondition(
  model: SpreadsheetModel,
  { dxfId = -1, cellColor = true }: PartNode<"s:CT_ColorFilter">,
): ColorCondition {
  const { fill, font } = model.styleSheet.dxfs.dxf[dxfId] ?? {};
  const { patternType, fgColor, bgColor } = fill?.patternFill ?? {};
  const filled = patternType === "none" ? undefined : (hexOfColor(model, fgColor) ?? hexOfColor(model, bgColor));
  const hex = (!cellColor && hexOfColor(model, font?.color)) || filled;
  return { isCell: cellColor, value: hex && `#${hex}` };
}

/**
 * Returns the index of the differential format that represents a colour in filters and sort conditions. Without
 * `value`, the format means "no colour".
 */
export function findOrAddColor(context: InstructionContext, value: string | undefined): number {
  const color = value && { rgb: `FF${value.slice(-6).toUpperCase()}` };
  const patternFill = color ? { patternType: "solid", fgColor: color, bgColor: color } : { patternType: "none" };
  return findOrAdd(context, "dxf", { fill: { patternFill } });
}

function toConditions(filters: PartNode<"s:CT_CustomFilters">) {
  const { groupBy, customFilter } = filters;
  const numberFilter = (groupBy ?? "number") === "number" ? parseNumberCondition(filters) : undefined;
  const dateFilter = (groupBy ?? "date") === "date" ? parseDateCondition(filters) : undefined;
  const isText = (groupBy ?? "text") === "text" && !numberFilter && customFilter.length === 1;
  return { numberFilter, dateFilter, textFilter: isText ? parseTextCondition(customFilter[0]!) : undefined };
}

function toCondition(context: InstructionContext, column: FilterColumnModel): NodeRecord<FilterColumnNode> {
  const { colorFilter, textFilter, numberFilter, dynamicNumberFilter, topBottomFilter, dateFilter } = column;
  if (colorFilter) {
    return { colorFilter: { dxfId: findOrAddColor(context, colorFilter.value), cellColor: colorFilter.isCell } };
  }
  if (textFilter) return { customFilters: buildTextCustomFilters(textFilter) };
  if (numberFilter) return { customFilters: buildNumberCustomFilters(numberFilter) };
  if (dynamicNumberFilter) return { dynamicFilter: dynamicNumberFilter };
  if (topBottomFilter) return { top10: topBottomFilter };
  if (dateFilter) return { customFilters: buildDateCustomFilters(dateFilter) };
  return { dynamicFilter: column.dynamicDateFilter };
}
