import { MAX_COLUMNS, MAX_ROWS, type Range, toA1Text } from "@zorvy/ranges";
import {
  type CommentThread,
  commentIndexOf,
  type Note,
  noteIndexOf,
  readNote,
  threadsOf,
} from "@zorvy/sheet-operations";
import { memoizeByObject, type SpreadsheetModel } from "@zorvy/workbook";

const WHOLE_SHEET: Range = [0, 0, MAX_ROWS - 1, MAX_COLUMNS - 1];

/**
 * What is said of one cell. An old note is such a thread too, and only becomes one in the file when the user changes
 * it: it loses its formatting with that.
 */
export interface CellThread {
  readonly id: string;
  readonly sheet: number;
  /** Missing where the comments have lost their cell. */
  readonly cell?: Range;
  readonly isNote: boolean;
  readonly isResolved: boolean;
  readonly comments: readonly CellComment[];
}

interface CellComment {
  readonly id: string;
  readonly author?: string;
  /** ISO 8601 */
  readonly date?: string;
  readonly text: string;
}

/** The thread of a cell, or of a merged range. */
export function threadAt(model: SpreadsheetModel, sheet: number, range: Range): CellThread | undefined {
  const worksheet = model.worksheet[sheet];
  if (!worksheet) return undefined;
  const [thread] = commentIndexOf(worksheet).search(range);
  const [note] = thread ? [] : noteIndexOf(worksheet).search(range);
  return thread ? ofThread(model, sheet, thread) : note && ofNote(model, sheet, note);
}

/**
 * All that is said in a workbook, sheet by sheet in the order of reading. Comments without a cell come last on theirs.
 */
export const allThreads = memoizeByObject((model: SpreadsheetModel): readonly CellThread[] =>
  model.worksheet.flatMap((worksheet, sheet) => {
    if (!worksheet) return [];
    const threads = threadsOf(worksheet).map((thread) => ofThread(model, sheet, thread));
    const notes = noteIndexOf(worksheet)
      .search(WHOLE_SHEET)
      .filter(({ cell }) => !commentIndexOf(worksheet).at(cell[0], cell[1]))
      .map((note) => ofNote(model, sheet, note));
    const placeOf = ({ cell }: CellThread) => (cell ? cell[0] * MAX_COLUMNS + cell[1] : Number.MAX_VALUE);
    return [...threads, ...notes].sort((a, b) => placeOf(a) - placeOf(b));
  }),
);

function ofThread(model: SpreadsheetModel, sheet: number, { root, replies, cell }: CommentThread): CellThread {
  const comments = [root, ...replies].map(({ id = "", personId, dT: date, text }) => ({
    id,
    author: model.persons.person.find((person) => person.id === personId)?.displayName,
    date,
    text: text?.v_ ?? "",
  }));
  return { id: root.id ?? "", sheet, cell, isNote: false, isResolved: !!root.done, comments };
}

function ofNote(model: SpreadsheetModel, sheet: number, { note, cell }: Note): CellThread {
  const id = `note ${model.workbook.sheets.sheet[sheet]?.sheetId} ${toA1Text(cell)}`;
  const comments = readNote(model.worksheet[sheet]!, note).map((own, at) => ({ ...own, id: at ? `${id} ${at}` : id }));
  return { id, sheet, cell, isNote: true, isResolved: false, comments };
}
