import type { Move, RangePath, ShiftAxis } from "@zorvy/ranges";
import type { Cells, ColumnNode, ModelPath, NodeRecord, RowNode, SheetNode, WorksheetNode } from "@zorvy/workbook";
import type { SheetOp } from "./SheetOp.ts";

/** Cells for an instruction. A store keeps many of them cheaply, and becomes `{ row }` in JSON. */
export type Rows = readonly NodeRecord<RowNode>[] | Cells | { readonly row: readonly NodeRecord<RowNode>[] };

/** A merged range that has become another one; null for one that is gone, or wasn't there. */
export interface MergedUpdate {
  readonly oldRef: string | null;
  readonly ref: string | null;
  /** Where in the list a new one stands, if not at the end. */
  readonly index?: number;
}

/** Attributes to set. Null removes one. */
export type Properties = readonly (readonly [name: string, value: string | number | boolean | null])[];

interface Instruction<Kind extends string, Path> {
  readonly t: Kind;
  readonly path: Path;
  /** It follows from an edit, as calculated values do, and isn't what the user did. */
  readonly sideEffect?: boolean;
  readonly rollback?: boolean;
  /** The secured sections whose cells it changes, and what a session shows of them to those who mustn't see these. */
  readonly sIds?: readonly string[];
  readonly uPh?: unknown;
}

/** Sets a field of the node at the path, or an item of the list there. Without `v` it removes it. */
export interface UpdateElement extends Instruction<typeof SheetOp.UpdateElement, ModelPath> {
  readonly prop: string;
  readonly v?: unknown;
  readonly merge?: boolean;
}

/** The last step of the path is the index that the item gets. */
export interface InsertElement extends Instruction<typeof SheetOp.InsertElement, ModelPath> {
  readonly content: unknown;
}

export interface DeleteElement extends Instruction<typeof SheetOp.DeleteElement, ModelPath> {
  readonly content?: unknown;
  /**
   * For a string, a format or an author, which cells and comments name by its index: it goes only if it is the last and
   * unused.
   */
  readonly ifUnused?: boolean;
}

export interface MoveElement extends Instruction<typeof SheetOp.MoveElement, ModelPath> {
  readonly newPath: ModelPath;
}

/** Replaces the cells of a range. Rows keep the attributes that it doesn't name. */
export interface UpdateCells extends Instruction<typeof SheetOp.UpdateCells, RangePath> {
  readonly rows: Rows;
  /**
   * Writes only the cells that it lists, and leaves the others of the range. A cell with nothing but `r` is removed.
   */
  readonly sparse?: boolean;
  /** It is the second half of a cut: formulas that point into the source follow the cells. */
  readonly cutOptions?: Move;
  /**
   * It takes back a cut from there. The formulas of that time are restored, but those that other users hold have to
   * follow the cells.
   */
  readonly cutBack?: Move;
  /**
   * The rows of the range that have been sorted, each with all its cells there, also those that stay. What other users
   * write into them goes along, and so does whether they hide them.
   */
  readonly movedRows?: readonly (readonly [from: number, to: number])[];
  readonly mergedCellsToInsert?: readonly { readonly ref: string; readonly index?: number }[];
  readonly mergedCellsToDelete?: readonly { readonly ref: string }[];
}

/** Inserts cells or deletes them. Cell formulas, merged ranges and the columns' records follow. */
export interface ShiftCells<Kind extends typeof SheetOp.InsertCells | typeof SheetOp.DeleteCells>
  extends Instruction<Kind, RangePath> {
  readonly md: ShiftAxis;
  /** What the inserted range is filled with. */
  readonly rows?: Rows;
  /** Records that take the place of what their columns have after the shift. */
  readonly cols?: readonly ColumnNode[];
  readonly options?: {
    /** Made after the merged ranges have moved. */
    readonly mergedUpdated?: readonly MergedUpdate[];
    readonly skipFormulasTransform?: boolean;
    /** The deletion ends a move of rows or columns, whose other steps have skipped the formulas: now they follow it. */
    readonly rowsColumnsMoveData?: Move;
  };
}

/** Sets attributes of the columns or the rows of a range. */
export interface UpdateLines<Kind extends typeof SheetOp.UpdateColumns | typeof SheetOp.UpdateRows>
  extends Instruction<Kind, RangePath> {
  readonly props: Properties;
}

/** Adds a sheet: a blank one, a copy, or one that was deleted. */
export interface AddWorksheet extends Instruction<typeof SheetOp.AddWorksheet, readonly [sheet: number]> {
  readonly name: string;
  readonly copyIndex?: number;
  readonly rollbackData?: {
    readonly content?: NodeRecord<WorksheetNode> | string;
    readonly sheetId?: number;
    /** All that the workbook said of the sheet. */
    readonly entry?: SheetNode;
  };
}

export type DeleteWorksheet = Instruction<typeof SheetOp.DeleteWorksheet, readonly [sheet: number]>;

export interface MoveWorksheet extends Instruction<typeof SheetOp.MoveWorksheet, readonly [sheet: number]> {
  readonly newId: number;
}

/** One change of a workbook. It survives JSON, and does the same to every copy. */
export type EditInstruction =
  | UpdateElement
  | InsertElement
  | DeleteElement
  | MoveElement
  | UpdateCells
  | ShiftCells<typeof SheetOp.InsertCells>
  | ShiftCells<typeof SheetOp.DeleteCells>
  | UpdateLines<typeof SheetOp.UpdateColumns>
  | UpdateLines<typeof SheetOp.UpdateRows>
  | AddWorksheet
  | DeleteWorksheet
  | MoveWorksheet;

/** The instructions of one step, in their order. Its rollback has the same id. */
export interface InstructionCommand {
  readonly bundle: readonly EditInstruction[];
  readonly bundleId?: number;
}
