/*
 * Keeps the secured ranges of a model in step with the instructions that run on it. One entry
 * point attaches the ids of touched sections to an instruction; the other wraps its execution. The
 * wrapper works out the new ranges before it runs the callback and stores them afterwards, so an
 * instruction that would tear a range fails before the callback has changed the draft.
 */
import { intersectRanges, type RangePath, rangeOf, splitsRange, transformRangeForCellShift } from "@zorvy/ranges";
import { isEqual, VError } from "@zorvy/utils";
import type { SecuredSection, SpreadsheetModel, WorkbookDraft } from "@zorvy/workbook";
import type { EditInstruction } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { isSheetChange, sheetIndexAfter } from "../instruction/sheetIndexAfter.ts";

/**
 * Returns the instruction to send, with the ids of the secured sections whose cells it changes. Throws if it contains
 * another id.
 */
export function withSectionIds({ sections }: SpreadsheetModel, instruction: EditInstruction): EditInstruction {
  if (!sections && !instruction.sIds && instruction.uPh === undefined) return instruction;
  const { sIds: given = [], uPh, ...plain } = instruction;
  // A shift counts by its own path, not by the cells it moves: inserting at A1:A9 pushes B2:C5 to
  // the right but doesn't touch it.
  const touches = ({ path }: SecuredSection["c_"][number]) =>
    (plain.t === SheetOp.UpdateCells || plain.t === SheetOp.InsertCells || plain.t === SheetOp.DeleteCells) &&
    plain.path[0] === path[0] &&
    intersectRanges(rangeOf(plain.path), rangeOf(path));
  const sIds = Object.values(sections ?? {}).flatMap(({ id, c_ }) => (c_.some(touches) ? id : []));
  // Naming a section while touching none fails too, as the expected id is then undefined.
  if (given.length && given[0] !== sIds[0]) {
    throw new VError("Issue with sIds. sIds expected to be {expected}, but was {actual}", {
      additional: { expected: sIds[0], actual: given[0] },
    });
  }
  return { ...plain, ...(sIds.length > 0 && { sIds }), ...(given.length > 0 && uPh !== undefined && { uPh }) };
}

/** Runs an instruction and adjusts secured ranges. Throws if the instruction would split or delete one. */
export function executeSpreadsheetSecured(
  draft: WorkbookDraft,
  instruction: EditInstruction,
  execute: () => EditInstruction[],
): EditInstruction[] {
  const sections = Object.entries(draft.model.sections ?? {});
  const followed = sections.map(([, section]) => sectionAfter(section, instruction));
  const rollback = execute();
  for (const [at, [id, old]] of sections.entries()) {
    const section = followed[at]!;
    // Each section was rebuilt as a new object, so only a comparison by content can tell that it
    // is unchanged.
    if (isEqual(section, old)) continue;
    draft.writable(["sections"])![id] = section;
    // When deleted cells at the edge of a range are restored, the range wouldn't include them again.
    if (instruction.t === SheetOp.DeleteCells)
      rollback.push({ t: SheetOp.UpdateElement, path: ["sections"], prop: id, v: old });
  }
  // For example, deleting rows 4:9 cuts B2:C5 to B2:C3, and inserting them again below row 3 would
  // leave it at that without the extra step.
  return rollback;
}

function sectionAfter(section: SecuredSection, instruction: EditInstruction): SecuredSection {
  const pieces = section.c_.map((piece) => {
    const path = pathAfter(piece.path, instruction);
    if (path) return { ...piece, path };
    throw new VError("Security, can not transform path. path={sspPath}, i.t={iType}, i.path={iPath}", {
      additional: { sspPath: piece.path, iType: instruction.t, iPath: instruction.path },
    });
  });
  return { ...section, c_: pieces };
}

/**
 * Returns `null` if the range can't survive the instruction, which the caller turns into an error;
 * a splitting insertion throws here with its own message.
 */
function pathAfter(path: RangePath, instruction: EditInstruction): RangePath | null {
  if (isSheetChange(instruction)) {
    const sheet = sheetIndexAfter(path[0], instruction);
    return sheet === undefined ? null : [sheet, ...rangeOf(path)];
  }
  if (instruction.t !== SheetOp.InsertCells && instruction.t !== SheetOp.DeleteCells) return path;
  if (!splitsRange(path, instruction)) return transformRangeForCellShift(path, instruction);
  if (instruction.t === SheetOp.InsertCells) throw new VError("Cannot insert cells if it intersects security section");
  return null;
}
