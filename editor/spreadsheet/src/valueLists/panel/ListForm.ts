import { boundingRange, type CellPath, intersectRanges, type RangePath, rangeOf } from "@zorvy/ranges";
import {
  type ListView,
  listChoices,
  listColorsOf,
  listKeyOf,
  listSourceOf,
  listViewOf,
  type SavedValidation,
  toStoredItem,
  type Validation,
} from "@zorvy/sheet-operations";
import { isEqual } from "@zorvy/utils";
import { CellKind } from "@zorvy/workbook";
import { commandManager } from "../../editing/CommandManager.ts";
import { selectedPaths } from "../../selection/selectedPaths.ts";

/** A value in the editor of a list. */
export interface ListItem {
  /** Stays the same while the text changes. */
  readonly key: number;
  readonly text: string;
  readonly color?: string | undefined;
}

/** The form fields of a drop-down list. */
export interface ListForm {
  /** The cells with the list. */
  readonly paths: readonly RangePath[];
  /** The source of the values. "other" is for validations that the panel can't edit. */
  readonly kind: "items" | "cells" | "other";
  readonly items: readonly ListItem[];
  readonly source?: RangePath | undefined;
  /** The colours of values that come from cells. */
  readonly colors: ReadonlyMap<string, string>;
  readonly view: ListView;
}

/** The invalid fields of a form. Items are given by their keys. */
export interface ListFieldErrors {
  readonly paths?: "no_cells";
  readonly source?: "no_source" | "source_in_cells";
  readonly items?: "no_items";
  readonly commas?: readonly number[];
}

/** The maximum number of existing values that are suggested for a new list. */
const MAX_SUGGESTED_VALUES = 30;

/** Returns the form for a new list in the selected cells, with their existing values. */
export function newListForm(): ListForm {
  const paths = selectedPaths();
  return {
    paths,
    kind: "items",
    items: valuesIn(paths).map((text, key) => ({ key, text })),
    colors: new Map(),
    view: "chip",
  };
}

/** Returns the distinct values of cells, or a single empty one if they hardly repeat. */
function valuesIn(paths: readonly RangePath[]): readonly string[] {
  const { model } = commandManager;
  const texts = new Set(paths.flatMap((cells) => listChoices(model, { cells }).map(({ text }) => text)));
  let count = 0;
  for (const path of paths) {
    const { sheetData } = model.worksheet[path[0]]!;
    sheetData.walk(rangeOf(path), (row, col) => void (sheetData.kindAt(row, col) > CellKind.Blank && count++));
  }
  return texts.size > 0 && texts.size <= Math.min(MAX_SUGGESTED_VALUES, count / 2) ? [...texts] : [""];
}

export function validationToForm(sheet: number, validation: Validation): ListForm {
  const { node, ranges } = validation;
  const source = commonSourceOf(sheet, validation);
  const colors = listColorsOf(node);
  const items = source && "items" in source ? source.items : [];
  return {
    paths: ranges.map((range) => [sheet, ...range]),
    kind: source ? ("items" in source ? "items" : "cells") : "other",
    items: items.map((text, key) => ({ key, text: text.trim(), color: colors.get(listKeyOf(text)) })),
    source: source && "cells" in source ? source.cells : undefined,
    colors: new Map(node.colors.map(({ key = "", color = "" }) => [key, color])),
    view: listViewOf(node) ?? "arrow",
  };
}

/**
 * Returns the source of a list, or `undefined` if a formula provides the values or the source differs between cells.
 */
function commonSourceOf(sheet: number, validation: Validation) {
  const [top, left, bottom, right] = boundingRange(validation.ranges)!;
  const at = (...cell: [number, number]) =>
    listSourceOf(commandManager.model, validation, [sheet, ...cell] satisfies CellPath, {});
  const source = at(top, left);
  return isEqual(source, at(bottom, right)) ? source : undefined;
}

export function validateList({ paths, kind, items, source }: ListForm): ListFieldErrors {
  const commas = items.filter(({ text }) => text.includes(",")).map(({ key }) => key);
  return {
    ...(!paths.length && { paths: "no_cells" }),
    ...(kind === "items" && !items.some(({ text }) => text.trim()) && { items: "no_items" }),
    ...(kind === "items" && commas.length && { commas }),
    ...(kind === "cells" && !source && { source: "no_source" }),
    ...(kind === "cells" &&
      source &&
      paths.some((path) => path[0] === source[0] && intersectRanges(rangeOf(path), rangeOf(source))) && {
        source: "source_in_cells",
      }),
  };
}

/** Converts a form to the saved validation. Empty items are removed, and duplicates get a number. */
export function toSavedValidation(
  { paths, kind, items, source, colors, view }: ListForm,
  id: string,
  sheetIndex: number,
) {
  const form = { id, sheetIndex, paths, viewType: view };
  if (kind === "cells") return { ...form, type: "list-range", value: source!, colors } satisfies SavedValidation;
  const colorOf = new Map<string, string | undefined>();
  const known = new Set<string>();
  for (const { text, color } of items) {
    const plain = toStoredItem(text);
    if (!plain) continue;
    let unique = plain;
    for (let number = 2; known.has(listKeyOf(unique)); number++) unique = `${plain} (${number})`;
    known.add(listKeyOf(unique));
    colorOf.set(unique, color);
  }
  const colored = new Map([...colorOf].filter(([, color]) => color));
  return { ...form, type: "list", value: [...colorOf.keys()], colors: colored } satisfies SavedValidation;
}
