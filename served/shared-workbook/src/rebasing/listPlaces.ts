import { type EditInstruction, isWithin, type ListChange, type PlaceAmong, SheetOp } from "@zorvy/instructions";
import type { ModelPath } from "@zorvy/workbook";
import { listChangeOf } from "./overElements.ts";

type Ids = readonly string[];
type Placed = EditInstruction & { readonly within?: readonly PlaceAmong[] };

/** Where an item comes to a list: a sheet, or an element such as a rule. */
function arrivalOf(step: EditInstruction): { readonly change: ListChange; readonly path: ModelPath } | undefined {
  const change = listChangeOf(step);
  if (!change || change.t === SheetOp.DeleteElement) return undefined;
  return { change, path: change.t === SheetOp.MoveElement ? change.newPath : change.path };
}

/**
 * What a step has become behind another one, which belongs to the edit `by`. An item's place knows on which side of it other users have taken
 * items away, until these come back. `taken` are the ids of the edits that the other step takes back.
 */
export function placedInList<Step extends EditInstruction>(
  step: Step,
  own: EditInstruction,
  other: EditInstruction,
  by: string | undefined,
  taken: Ids,
): Step {
  const { within = [] } = own as Placed;
  const isBehind = isBehindTaken(own, other);
  if (by && isBehind !== undefined) return { ...step, within: [{ by, after: isBehind ? 1 : 0 }, ...within] };
  const at = comeToOneList(own, other) ? within.findIndex((place) => taken.includes(place.by)) : -1;
  return at < 0 ? step : { ...step, within: within.toSpliced(at, 1) };
}

/**
 * Whether the own one of two items that get the same place comes second. `takers` are the ids of those that have taken away what
 * it brings back, and `takenBack` the same for the other user's.
 */
export function comesSecond(
  own: EditInstruction,
  reason: EditInstruction,
  { takers, takenBack }: { readonly takers: Ids; readonly takenBack: Ids },
): boolean {
  if (!comeToOneList(own, reason)) return true;
  const placeIn = ({ within }: Placed, ids: Ids) => within?.find(({ by }) => ids.includes(by));
  const [place, other] = [placeIn(own, takenBack), placeIn(reason, takers)];
  if (place) return place.after > 0;
  return other ? other.after === 0 : (isBehindTaken(own, reason) ?? true);
}

/** Whether both bring an item to the same list, and not the same one. */
function comeToOneList(own: EditInstruction, reason: EditInstruction): boolean {
  const [one, other] = [arrivalOf(own), arrivalOf(reason)];
  if (!one || !other || !isSameList(one.path, other.path)) return false;
  const isMoved = one.change.t === SheetOp.MoveElement && other.change.t === SheetOp.MoveElement;
  return !isMoved || !isSamePlace(one.change.path, other.change.path);
}

/** Whether the place of an item is behind the one that another step takes away from its list, if it does. */
function isBehindTaken(own: EditInstruction, reason: EditInstruction): boolean | undefined {
  const arrival = arrivalOf(own);
  const taking = listChangeOf(reason);
  if (!arrival || !taking || taking.t === SheetOp.InsertElement || !isSameList(arrival.path, taking.path))
    return undefined;
  const [place, taken] = [arrival.path, taking.path].map((path) => Number(path.at(-1))) as [number, number];
  const { change } = arrival;
  if (change.t !== SheetOp.MoveElement || !isSameList(change.path, taking.path)) return place > taken;
  // The destination counts without the item.
  const moved = Number(change.path.at(-1));
  return moved === taken ? undefined : place > (taken > moved ? taken - 1 : taken);
}

function isSameList(one: ModelPath, other: ModelPath): boolean {
  return isSamePlace(one.slice(0, -1), other.slice(0, -1));
}

function isSamePlace(one: ModelPath, other: ModelPath): boolean {
  return one.length === other.length && isWithin(one, other);
}
