/*
 * Turns a list of edit steps into plain text in one pass. Blocks of cells go through `visitCells`,
 * while single values and the contents of new elements go through `visit`, and the results end up
 * in `texts`. The order of the steps matters: a string or a thread that one step inserts is
 * remembered, so that later steps can resolve an index to it or skip the note that repeats it.
 */
import { copyInstructionCells, type EditInstruction, SheetOp } from "@zorvy/instructions";
import { containsRange, MAX_COLUMNS, type RangePath, rangeOf, WHOLE_SHEET } from "@zorvy/ranges";
import { onlyMovesCells } from "@zorvy/spreadsheet-editor/shared";
import type { Cells, SpreadsheetModel } from "@zorvy/workbook";

type Steps = readonly EditInstruction[];

const THREADED = "threadedComment";

/**
 * Returns the text that instructions write into cells, comments and links, one per line. Cells are separated by tabs,
 * so that the user can paste them.
 */
export function collectWrittenText(steps: Steps, { sst }: SpreadsheetModel): string {
  const texts: unknown[] = [];
  // Cells refer to shared strings by index. Strings that these steps insert are looked up here
  // before the model's own table, and an index found in neither adds nothing.
  const added = new Map<number, unknown>();
  const threads = new Set<unknown>();
  // The note of a threaded comment only repeats its text.
  const isThreadChanged = steps.some(
    ({ t, path }) => (t === SheetOp.UpdateElement || t === SheetOp.InsertElement) && path.at(-2) === THREADED,
  );
  // A bare string counts only when it is passed in directly. The recursion enters nested objects
  // alone, so attributes such as ids are left out.
  const visit = (value: unknown, into = texts): void => {
    if (typeof value === "string") into.push(value);
    if (!(value instanceof Object)) return;
    const { t, v, v_, f } = value as { t?: unknown; v?: { v_: string }; v_?: unknown; f?: { v_?: string } };
    if (v_ !== undefined) into.push(v_);
    else if (f?.v_) into.push(`=${f.v_}`);
    else if (t === "s" && v) visit(added.get(Number(v.v_)) ?? sst.si.at(Number(v.v_)), into);
    else for (const part of Object.values(value)) if (part instanceof Object) visit(part, into);
  };
  // Columns that are blank in all rows on the left are cut off. With "a" in B2 and "b" in D3,
  // `left` is 1, which gives "a" and then two tabs and "b". Blank rows leave no line.
  const visitCells = (cells: Cells): void => {
    const rows = new Map<number, string[]>();
    let left = MAX_COLUMNS;
    cells.walk(WHOLE_SHEET, (row, col) => {
      const parts: unknown[] = [];
      visit(cells.cell(row, col), parts);
      if (!parts.length) return;
      if (!rows.has(row)) rows.set(row, []);
      rows.get(row)![col] = parts.join("");
      left = Math.min(left, col);
    });
    for (const row of rows.values()) texts.push(row.slice(left).join("\t"));
  };
  // Cells that are inserted for a table are filled by the table itself.
  const inserted = steps.filter(({ t }) => t === SheetOp.InsertCells);
  const isFilled = ([sheet, ...range]: RangePath) =>
    inserted.some(({ path }) => path[0] === sheet && containsRange(rangeOf(path as RangePath), range));
  for (const step of steps) {
    if (step.t === SheetOp.UpdateCells && !step.sideEffect && !onlyMovesCells(step) && !isFilled(step.path))
      visitCells(copyInstructionCells(step.rows));
    if (step.t === SheetOp.UpdateElement && !step.sideEffect) {
      const list = step.path.at(-2);
      const isNote = list === "comment" && !isThreadChanged;
      const isWritten =
        step.prop === "text"
          ? list === THREADED || isNote
          : list === "hyperlink" && /^(target|location)$/.test(step.prop);
      if (isWritten) visit(step.v);
    }
    if (step.t !== SheetOp.InsertElement) continue;
    // `Object()` turns missing content into an empty object, so the destructuring can't throw.
    const { id, uid, target = "", location } = Object(step.content);
    if (step.path[0] === "sst") added.set(Number(step.path.at(-1)), step.content);
    else if (step.path.at(-2) === THREADED) {
      threads.add(id);
      visit(step.content);
    } else if (step.path.at(-2) === "hyperlink") texts.push(location ? `${target}#${location}` : target);
    // The note of a threaded comment only repeats its text.
    else if (step.path.at(-2) === "comment" && !threads.has(uid)) visit(step.content);
  }
  return texts.join("\n");
}
