import type { AddWorksheet, EditInstruction, MoveWorksheet } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";

type Placing = AddWorksheet | MoveWorksheet;

function placesSheet(step: EditInstruction): step is Placing {
  return step.t === SheetOp.AddWorksheet || step.t === SheetOp.MoveWorksheet;
}

/** A sheet's place knows on which side of it others have taken sheets away, for the time when these come back. */
export function withPlaceAmongSheets<Step extends EditInstruction>(
  step: Step,
  own: EditInstruction,
  reason: EditInstruction,
  by: string,
): Step {
  const isBehind = placesSheet(own) ? isBehindTaken(own, reason) : undefined;
  if (isBehind === undefined) return step;
  return { ...step, within: [{ by, after: isBehind ? 1 : 0 }, ...((own as Placing).within ?? [])] };
}

/**
 * Whether the own one of two sheets that get the same place comes second. `edits` are the ids of those that it takes back, and
 * `takenBack` those of the other user's.
 */
export function comesSecond(
  own: EditInstruction,
  reason: EditInstruction,
  { edits, takenBack }: { readonly edits: readonly string[]; readonly takenBack: readonly string[] },
): boolean {
  if (!placesSheet(own) || !placesSheet(reason) || isSameSheet(own, reason)) return true;
  const placeIn = ({ within }: Placing, ids: readonly string[]) => within?.find(({ by }) => ids.includes(by));
  const [place, other] = [placeIn(own, takenBack), placeIn(reason, edits)];
  if (place) return place.after > 0;
  return other ? other.after === 0 : (isBehindTaken(own, reason) ?? true);
}

function isSameSheet(own: Placing, reason: Placing): boolean {
  return own.t === SheetOp.MoveWorksheet && reason.t === SheetOp.MoveWorksheet && own.path[0] === reason.path[0];
}

/** Whether the place of a sheet is behind the one that another step takes away from its place, if it does. */
function isBehindTaken(own: Placing, reason: EditInstruction): boolean | undefined {
  if (reason.t !== SheetOp.DeleteWorksheet && reason.t !== SheetOp.MoveWorksheet) return undefined;
  const [taken] = reason.path;
  if (own.t === SheetOp.AddWorksheet) return own.path[0] > taken;
  const [moved] = own.path;
  return moved === taken ? undefined : own.newId > (taken > moved ? taken - 1 : taken);
}
