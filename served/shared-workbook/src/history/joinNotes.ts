import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import { cellText, fromA1Text } from "@zorvy/ranges";
import { groupBy, isEqual } from "@zorvy/utils";
import type { PartNode, SpreadsheetModel, WorkbookDraft, WorksheetNode } from "@zorvy/workbook";
import { isNoteData, type NoteData, noteDataAt } from "../rebasing/followedFields.ts";

type NoteNode = PartNode<"s:CT_Comment">;

/**
 * What is said of a cell is in three lists of its sheet: its note, the box that shows this, and the thread for which it may stand.
 * Yields what makes them agree again where users have each changed others of them. Each step has to run before the next is taken.
 */
export function* joinNotes(before: SpreadsheetModel, draft: WorkbookDraft): Generator<EditInstruction> {
  for (const [at, now, old] of sheetsBehind(before, draft)) {
    // A file may come with lists that don't agree.
    if (old && (hasSameNotes(old, now) || nextStep(old, at))) continue;
    const known = old?.comments.commentList.comment ?? [];
    for (let step = nextStep(now, at, known); step; step = nextStep(draft.model.worksheet[at]!, at, known)) {
      yield step;
    }
    yield* bringShapeTypes(draft.model, at);
  }
}

/** The sheets that a draft has by now, with their indexes, and as they were before. */
export function* sheetsBehind(
  before: SpreadsheetModel,
  draft: WorkbookDraft,
): Generator<readonly [at: number, now: WorksheetNode, old: WorksheetNode | undefined]> {
  const sheets = new Map(before.workbook.sheets.sheet.map(({ sheetId }, at) => [sheetId, before.worksheet[at]]));
  for (const [at, { sheetId }] of draft.model.workbook.sheets.sheet.entries()) {
    const now = draft.model.worksheet[at];
    if (now) yield [at, now, sheets.get(sheetId)];
  }
}

/** A box names the shape that it has, and may have come from another sheet without that. */
function* bringShapeTypes({ worksheet }: SpreadsheetModel, at: number): Generator<EditInstruction> {
  const typesOn = (sheet: WorksheetNode | undefined) => sheet?.legacyDrawing.vml.shapetypes ?? [];
  const named = new Set(worksheet[at]!.legacyDrawing.vml.shapes.map(({ type }) => type));
  for (const { id } of typesOn(worksheet[at])) named.delete(`#${id}`);
  const missing = [...named].flatMap((type) => worksheet.flatMap(typesOn).find(({ id }) => `#${id}` === type) ?? []);
  const list = ["worksheet", at, "legacyDrawing", "vml", "shapetypes"];
  const { length } = typesOn(worksheet[at]);
  for (const [index, content] of missing.entries())
    yield { t: SheetOp.InsertElement, path: [...list, length + index], content };
}

function hasSameNotes(one: WorksheetNode, other: WorksheetNode): boolean {
  return (["comments", "threadedComments", "legacyDrawing"] as const).every((part) => one[part] === other[part]);
}

function nextStep(sheet: WorksheetNode, at: number, known: readonly NoteNode[] = []): EditInstruction | undefined {
  return partNotes(sheet, at, known) ?? placeThread(sheet, at) ?? placeBox(sheet, at);
}

/** A cell has one note. Of two, the one that is `known` from before stays, and one that has come from another cell returns there. */
function partNotes({ comments }: WorksheetNode, at: number, known: readonly NoteNode[]): EditInstruction | undefined {
  const notes = comments.commentList.comment;
  const cells = new Map<string | undefined, number>();
  for (const [index, note] of notes.entries()) {
    const first = cells.get(note.ref);
    if (first !== undefined) {
      const surplus = known.includes(note) && !known.includes(notes[first]!) ? first : index;
      const path = ["worksheet", at, "comments", "commentList", "comment", surplus];
      const former = known.find((old) => !notes.includes(old) && isEqual({ ...old, ref: note.ref }, notes[surplus]));
      return former && !notes.some(({ ref }) => ref === former.ref)
        ? { t: SheetOp.UpdateElement, path, prop: "ref", v: former.ref }
        : { t: SheetOp.DeleteElement, path };
    }
    cells.set(note.ref, index);
  }
  return undefined;
}

/**
 * A thread is where its note is. Without one, or on the cell of another thread, it is taken from its cell and keeps its words. Two may
 * have one id where their comment was brought back twice.
 */
function placeThread({ comments, threadedComments }: WorksheetNode, at: number): EditInstruction | undefined {
  const notes = comments.commentList.comment;
  const all = threadedComments.threadedComment;
  const free = new Set(notes.map(({ ref }) => ref));
  const notesOf = groupBy(notes, ({ uid }) => uid);
  const cells = new Map<string | undefined, string | undefined>();
  const place = (index: number, v: string | undefined): EditInstruction => {
    const path = ["worksheet", at, "threadedComments", "threadedComment", index];
    return { t: SheetOp.UpdateElement, path, prop: "ref", ...(v && { v }) };
  };
  for (const [index, { id, ref, parentId }] of all.entries()) {
    if (parentId) continue;
    const own = (id && notesOf.get(id)?.filter((note) => free.has(note.ref))) || [];
    if (own.length && own.every((note) => note.ref !== ref)) return place(index, own[0]!.ref);
    if (ref && !free.delete(ref)) return place(index, undefined);
    cells.set(id, ref);
  }
  const lost = all.findIndex(({ ref, parentId }) => parentId && cells.has(parentId) && cells.get(parentId) !== ref);
  return lost < 0 ? undefined : place(lost, cells.get(all[lost]!.parentId));
}

/** A box without a note goes to a note without a box. */
function placeBox({ comments, legacyDrawing }: WorksheetNode, at: number): EditInstruction | undefined {
  const bare = new Set(comments.commentList.comment.map(({ ref }) => ref));
  let lone: { readonly data: NoteData; readonly index: number } | undefined;
  for (const [index, { clientData: data }] of legacyDrawing.vml.shapes.entries()) {
    if (isNoteData(data) && !bare.delete(cellText(data.row.v_, data.column.v_))) lone ??= { data, index };
  }
  if (!lone) return undefined;
  const path = ["worksheet", at, "legacyDrawing", "vml", "shapes", lone.index];
  const cell = fromA1Text([...bare][0] ?? "");
  return cell
    ? { t: SheetOp.UpdateElement, path, prop: "clientData", v: noteDataAt(lone.data, cell[0], cell[1]) }
    : { t: SheetOp.DeleteElement, path };
}
