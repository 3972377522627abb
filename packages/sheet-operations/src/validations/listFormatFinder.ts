import { readableTextColor } from "@zorvy/utils";
import { CellKind, createFromObject, memoizeByObject, type SpreadsheetModel } from "@zorvy/workbook";
import { mergeIndexOf } from "../areas/mergeIndexOf.ts";
import type { FormatChange } from "../styles/cellFormat.ts";
import { storedTextAt } from "../values/storedTextAt.ts";
import { listKeyOf } from "./listKeyOf.ts";
import { type ValidationNode, validationIndexOf } from "./validationIndexOf.ts";

/** The formatting that a list gives to the value of a cell. Equal results are the same object. */
export interface ListValueFormat {
  /** The colour of the list item, as "#RRGGBB". */
  readonly color: string;
  /** The colour of the chip behind the value. */
  readonly chip?: string;
  readonly changes: readonly FormatChange[];
}

/** The colour of a chip whose list item has no colour. */
export const CHIP_COLOR = "#E9EBEC";

const HEX = /^#[\da-f]{6}$/i;
const formats = new Map<string, ListValueFormat>();

/**
 * Returns a function that finds the formatting that the lists of a sheet give to its cells, or `undefined` if these
 * lists have neither colours nor chips.
 */
export function listFormatFinder(
  model: SpreadsheetModel,
  sheet: number,
): ((row: number, col: number) => ListValueFormat | undefined) | undefined {
  const worksheet = model.worksheet[sheet]!;
  const { dataValidation } = worksheet.dataValidations;
  if (!hasFormats(dataValidation)) return undefined;
  const { sheetData } = worksheet;
  const index = validationIndexOf(worksheet);
  const merges = mergeIndexOf(worksheet);
  return (row, col) => {
    if (sheetData.kindAt(row, col) <= CellKind.Blank) return undefined;
    const node = index.search([row, col, row, col])[0]?.node;
    const isChip = node?.viewType === "chip";
    if (!node || !(isChip || node.colors.length)) return undefined;
    // Merged cells don't get the colour of their value.
    const isMerged = merges.intersects([row, col, row, col]);
    const color = isMerged ? undefined : listColorsOf(node).get(listKeyOf(storedTextAt(model, [sheet, row, col])));
    return color || isChip ? formatWithColor(color ?? CHIP_COLOR, isChip) : undefined;
  };
}

/** The colours of the items of a list, by the results of `listKeyOf`. */
export const listColorsOf = memoizeByObject(
  ({ colors }: ValidationNode) =>
    new Map(colors.flatMap(({ key = "", color = "" }) => (HEX.test(color) ? [[listKeyOf(key), color] as const] : []))),
);

const hasFormats = memoizeByObject((validations: readonly ValidationNode[]) =>
  validations.some(({ type, viewType, colors }) => type === "list" && (viewType === "chip" || colors.length > 0)),
);

function formatWithColor(color: string, isChip: boolean): ListValueFormat {
  const key = `${color} ${isChip}`;
  const known = formats.get(key);
  if (known) return known;
  const text = readableTextColor(color);
  const change = {
    ...(text !== "#000000" && { font: { color: { rgb: `FF${text.slice(1)}` } } }),
    ...(!isChip && { fill: { patternFill: { patternType: "solid", bgColor: { rgb: `FF${color.slice(1)}` } } } }),
  };
  const format = { color, ...(isChip && { chip: color }), changes: [createFromObject("s:CT_Dxf", change)] };
  formats.set(key, format);
  return format;
}
