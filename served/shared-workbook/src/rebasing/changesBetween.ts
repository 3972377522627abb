import { type EditInstruction, indexedListAt, mapContent, SheetOp, tagOf, trailOf } from "@zorvy/instructions";
import { isEqual, isPlainObject } from "@zorvy/utils";
import type { ModelPath } from "@zorvy/workbook";
import { followsCells, isSource } from "./followedFields.ts";

const BOXES = "worksheet.legacyDrawing.vml.shapes";

/** What makes one value of another at a place: just the fields and items that have changed, as another user may change the others. */
export function changesBetween(old: unknown, next: unknown, place: ModelPath): EditInstruction[] {
  if (old === next || isEqual(old, next)) return [];
  if (isPlainObject(old) && isPlainObject(next) && !isSaidAsWhole(next, place)) {
    const names = new Set([...Object.keys(old), ...Object.keys(next)]);
    return [...names].flatMap((name) => changesBetween(old[name], next[name], [...place, name]));
  }
  if (isList(old) && isList(next)) return itemsBetween(old, next, place);
  const value = next === undefined ? {} : { v: next };
  return [{ t: SheetOp.UpdateElement, path: place.slice(0, -1), prop: `${place.at(-1)}`, ...value }];
}

/** Only the whole tells that it names cells. */
function isSaidAsWhole(value: Record<string, any>, place: ModelPath): boolean {
  return isSource(trailOf(place), value) || (!!tagOf(value) && !Object.values(value).some(Array.isArray));
}

function isList(value: unknown): value is readonly object[] {
  return Array.isArray(value) && value.every(isPlainObject);
}

/** Items go on being the same where only cells or formulas have moved. */
function itemsBetween(old: readonly object[], next: readonly object[], list: ModelPath): EditInstruction[] {
  // Whoever names an item of such a list brings it along.
  if (indexedListAt([...list, 0])) return [];
  let start = 0;
  while (start < Math.min(old.length, next.length) && isEqual(old[start], next[start])) start++;
  const steps: EditInstruction[] = [];
  const wanted = keyed(next.slice(start), old, list);
  const keys = new Set(wanted.map(([key]) => key));
  const left = keyed(old.slice(start), next, list);
  const at = (index: number) => [...list, start + index];
  const remove = (index: number) => {
    const [[, content]] = left.splice(index, 1) as [(typeof left)[0]];
    steps.push({ t: SheetOp.DeleteElement, path: at(index), content });
  };
  for (let index = left.length - 1; index >= 0; index--) if (!keys.has(left[index]![0])) remove(index);
  for (const [index, [key, content]] of wanted.entries()) {
    const from = left.findIndex(([other], place) => place >= index && other === key);
    if (from < 0) {
      steps.push({ t: SheetOp.InsertElement, path: at(index), content });
      left.splice(index, 0, [key, content]);
      continue;
    }
    if (from > index) steps.push({ t: SheetOp.MoveElement, path: at(from), newPath: at(index) });
    left.splice(index, 0, ...left.splice(from, 1));
    steps.push(...changesBetween(left[index]![1], content, at(index)));
  }
  while (left.length > wanted.length) remove(left.length - 1);
  return steps;
}

/**
 * Each item with what it is wherever it lies, and whichever number a rule has among the others. The boxes of notes have ids that are their
 * sheet's: one whose id the others don't have is the one on its cell, under another id.
 */
function keyed(items: readonly object[], others: readonly object[], list: ModelPath): [key: string, item: object][] {
  const idOf = (item: object) => (item as { id?: string }).id;
  const known = trailOf(list) === BOXES ? new Set(others.map(idOf)) : undefined;
  return items.map((content) => {
    const hasOtherId = known && !known.has(idOf(content));
    const item = mapContent({ t: SheetOp.InsertElement, path: [...list, 0], content }, (name, value, trail) => {
      if (hasOtherId) return trail === `${BOXES}.id` || trail === `${BOXES}.spid` ? undefined : value;
      return name === "priority" || followsCells(name, value, trail) ? null : value;
    });
    return [JSON.stringify(item), content];
  });
}
