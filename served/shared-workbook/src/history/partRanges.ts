/*
 * Compares the links and validations of sheets with their former state and yields the steps that
 * part overlapping items. The items claim their cells one after another by rank, and what is left
 * for an item decides whether it is updated, split into copies, moved back or deleted. The steps
 * for a list are all worked out from one state of it, then yielded in an order that keeps their
 * indexes right.
 */
import { shiftRuleFormula } from "@zorvy/formulas";
import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import { boundingRange, fromSqref, type Range, RangeIndex, subtractRanges, toSqref } from "@zorvy/ranges";
import { isEqual } from "@zorvy/utils";
import type { ModelPath, SpreadsheetModel, WorkbookDraft, WorksheetNode } from "@zorvy/workbook";
import { sheetsBehind } from "./joinNotes.ts";

/** What lies on cells of which each has only one of its kind. */
interface Item {
  readonly ref?: string;
  readonly sqref?: readonly string[];
  readonly id?: string;
  readonly formula1?: { readonly v_: string };
  readonly formula2?: { readonly v_: string };
}

const LISTS = [
  ["hyperlinks", "hyperlink"],
  ["dataValidations", "dataValidation"],
] as const;

/**
 * A cell has one link and one validation. Yields what takes it from the others where users have each given it one: a new one stays, and
 * then what was there. A link that has come from other cells returns to these.
 */
export function* partRanges(before: SpreadsheetModel, draft: WorkbookDraft): Generator<EditInstruction> {
  for (const [at, now, old] of sheetsBehind(before, draft)) {
    for (const list of LISTS) {
      const [items, former] = [now, old].map((sheet) => listOn(sheet, list));
      // Compared by identity, so an untouched list is skipped. A sheet that is new has an empty
      // former list, and its overlaps are parted too.
      if (items !== former) yield* partItems(items!, former!, ["worksheet", at, ...list]);
    }
  }
}

function listOn(sheet: WorksheetNode | undefined, [part, name]: (typeof LISTS)[number]): readonly Item[] {
  return (sheet?.[part] as Record<string, readonly Item[]> | undefined)?.[name] ?? [];
}

function* partItems(items: readonly Item[], before: readonly Item[], list: ModelPath): Generator<EditInstruction> {
  // A file may come with some that overlap.
  if (!hasOverlaps(items) || hasOverlaps(before)) return;
  const present = new RangeIndex(items.flatMap(entriesOf));
  const known = new Set(before);
  const now = new Set(items);
  const gone = before.filter((item) => !now.has(item));
  // A link that equals a vanished one in all but its ref counts as that one moved. A changed
  // validation has no former item and counts as new.
  const formerOf = (item: Item) =>
    known.has(item) ? item : item.ref ? gone.find((old) => isEqual({ ...old, ref: item.ref }, item)) : undefined;
  // 0 is new, 1 is still in its place, 2 has come from other cells. Lower ranks claim their cells
  // first.
  const rankOf = (item: Item) => {
    const former = formerOf(item);
    return former ? (former.ref === item.ref ? 1 : 2) : 0;
  };
  // The sort is stable, so after the reversal the later of two items of one rank comes first.
  const entries = [...items.entries()].reverse().sort(([, a], [, b]) => rankOf(a) - rankOf(b));
  const taken = new RangeIndex<Range>();
  const steps: EditInstruction[] = [];
  const added: Item[] = [];
  for (const [index, item] of entries) {
    const ranges = fromSqref(item.ref ?? item.sqref);
    const path = [...list, index];
    const [former] = fromSqref(formerOf(item)?.ref);
    const isMet = ranges.some((range) => taken.meets(range));
    // A known link is its own former item and is itself in present, so it is cut rather than
    // returned.
    const returns = isMet && former && !present.meets(former);
    const next = returns
      ? [former]
      : subtractRanges(
          ranges,
          ranges.flatMap((range) => taken.search(range)),
        );
    // Items that met nothing claim their cells here too, or later ones would not be cut by them.
    for (const range of next) taken.add(range, range);
    if (!isMet) continue;
    // If a link on A1:D1 loses B1:C1, A1 and D1 are left: the link keeps one, and a copy takes the
    // other.
    const [first, ...others] = next;
    if (!first) steps.push({ t: SheetOp.DeleteElement, path });
    else if (item.ref) {
      steps.push({ t: SheetOp.UpdateElement, path, prop: "ref", v: toSqref([first])[0] });
      // Without an id, a copy gets a relationship of its own.
      const { id: _, ...copy } = item;
      added.push(...toSqref(others).map((ref) => ({ ...copy, ref })));
    } else steps.push(...withRanges(item, path, ranges, next));
  }
  // Higher indexes go first, so that a deletion doesn't shift the items that later steps name.
  yield* steps.sort((a, b) => indexIn(b, list) - indexIn(a, list));
  // Copies go behind what the deletions leave: with 5 items and 1 deleted, the first goes to index
  // 4.
  const count = items.length - steps.filter(({ t }) => t === SheetOp.DeleteElement).length;
  for (const [at, content] of added.entries()) yield { t: SheetOp.InsertElement, path: [...list, count + at], content };
}

function entriesOf(item: Item): (readonly [Range, Item])[] {
  return fromSqref(item.ref ?? item.sqref).map((range) => [range, item]);
}

function hasOverlaps(items: readonly Item[]): boolean {
  const entries = items.flatMap(entriesOf);
  const index = new RangeIndex(entries);
  // Each range finds itself, so only a second hit is an overlap.
  return entries.some(([range]) => index.search(range).length > 1);
}

function indexIn({ path }: EditInstruction, list: ModelPath): number {
  return Number(path[list.length]);
}

/** Formulas read from the first cell. */
function withRanges(item: Item, path: ModelPath, old: readonly Range[], next: readonly Range[]): EditInstruction[] {
  // If A1:A5 is cut to A3:A5, the first cell goes from A1 to A3, and a relative B1 has to become
  // B3 to mean the same for each cell.
  const [from, to] = [old, next].map((ranges) => boundingRange(ranges)!) as [Range, Range];
  const formulas = (["formula1", "formula2"] as const).flatMap((prop): EditInstruction[] => {
    const text = item[prop]?.v_;
    const v = text && shiftRuleFormula(text, [from[0], from[1]], [to[0], to[1]]);
    return v === text ? [] : [{ t: SheetOp.UpdateElement, path: [...path, prop], prop: "v_", v }];
  });
  return [{ t: SheetOp.UpdateElement, path, prop: "sqref", v: toSqref(next) }, ...formulas];
}
