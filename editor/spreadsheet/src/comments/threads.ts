import { MAX_COLUMNS, MAX_ROWS, type Range, toA1Text } from "@zorvy/ranges";
import {
  type CommentThread,
  commentIndexOf,
  noteIndexOf,
  type PlacedNote,
  readNote,
  threadsOf,
} from "@zorvy/sheet-operations";
import { memoizeByObject, type SpreadsheetModel } from "@zorvy/workbook";

const WHOLE_SHEET: Range = [0, 0, MAX_ROWS - 1, MAX_COLUMNS - 1];

/**
 * The comments on one cell. A note is shown as a thread, too, but is converted in the file only when the user changes
 * it, because that removes its formatting.
 */
export interface CellThread {
  readonly id: string;
  readonly sheet: number;
  /** `undefined` if the cell of the comments no longer exists. */
  readonly cell?: Range;
  readonly isNote: boolean;
  readonly isResolved: boolean;
  readonly comments: readonly CellComment[];
}

interface CellComment {
  readonly id: string;
  readonly author?: string;
  /** In ISO 8601 format. */
  readonly date?: string;
  readonly text: string;
}

/** Returns the thread of a cell or of a merged range. */
export function threadAt(model: SpreadsheetModel, sheet: number, range: Range): CellThread | undefined {
  const worksheet = model.worksheet[sheet];
  if (!worksheet) return undefined;
  const [thread] = commentIndexOf(worksheet).search(range);
  const [note] = thread ? [] : noteIndexOf(worksheet).search(range);
  return thread ? ofThread(model, sheet, thread) : note && ofNote(model, sheet, note);
}

/**
 * Returns all threads of a workbook, sheet by sheet and row by row. Comments without a cell come last on their sheet.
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

function ofNote(model: SpreadsheetModel, sheet: number, { note, cell }: PlacedNote): CellThread {
  const id = `note ${model.workbook.sheets.sheet[sheet]?.sheetId} ${toA1Text(cell)}`;
  const comments = readNote(model.worksheet[sheet]!, note).map((own, at) => ({ ...own, id: at ? `${id} ${at}` : id }));
  return { id, sheet, cell, isNote: true, isResolved: false, comments };
}
