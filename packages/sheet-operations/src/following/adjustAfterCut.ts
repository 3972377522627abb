/*
 * Checks whether a cut would make tables or pivot tables overlap, and only then passes its effect
 * on references and ranges to `applyReferenceChange`. A refused cut therefore changes nothing
 * here.
 */
import { referenceTransformForCut } from "@zorvy/instructions";
import {
  containsRange,
  intersectRanges,
  type Move,
  type RangePath,
  rangeOf,
  transformRangeForCut,
} from "@zorvy/ranges";
import { ok, type Result } from "@zorvy/utils";
import { tablesAndPivotTablesOf } from "../areas/tablesAndPivotTablesOf.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";
import { applyReferenceChange } from "./applyReferenceChange.ts";
import { createCellMovementChange } from "./ReferenceChange.ts";

/**
 * Updates everything that refers to or belongs to cut cells, except for cell formulas, merged ranges, comments and
 * links. Call it before the cells are moved.
 */
export function adjustAfterCut(context: InstructionContext, move: Move): Result<undefined, "tables-overlap"> {
  const isIn = (outer: RangePath, path: RangePath) =>
    outer[0] === path[0] && containsRange(rangeOf(outer), rangeOf(path));
  const place = (path: RangePath) => {
    // The source is tested first because it may overlap the destination. When rows 0-3 move down
    // by one, a range on rows 1-2 is in both and must move, not vanish.
    if (isIn(move.srcPath, path)) return transformRangeForCut(path, move);
    return isIn(move.dstPath, path) ? null : path;
  };
  const pathsOn = ([sheet]: RangePath) => tablesAndPivotTablesOf(context.model, sheet).map(({ path }) => path);
  const arriving = pathsOn(move.srcPath).flatMap((path) => (isIn(move.srcPath, path) ? [rangeOf(place(path)!)] : []));
  // Tables wholly inside the destination are replaced, so they can't block the cut.
  const staying = pathsOn(move.dstPath).filter((path) => !isIn(move.srcPath, path) && !isIn(move.dstPath, path));
  if (arriving.some((range) => staying.some((path) => intersectRanges(range, rangeOf(path))))) {
    return refuse("tables-overlap");
  }
  // Without `shift`, `adjustShape` leaves the shapes of notes where they are.
  const cells = { bounds: [move.srcPath, move.dstPath], place };
  applyReferenceChange(context, createCellMovementChange(referenceTransformForCut(context.model, move), cells));
  return ok();
}
