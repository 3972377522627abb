import type { Move, RangePath, ShiftAxis } from "@zorvy/ranges";
import type { Cells, ColumnNode, ModelPath, NodeRecord, RowNode, SheetNode, WorksheetNode } from "@zorvy/workbook";
import type { SheetOp } from "./SheetOp.ts";

/** The cells of an instruction. A `Cells` store is a compact form for many cells, and becomes `{ row }` in JSON. */
export type InstructionRows = readonly NodeRecord<RowNode>[] | Cells | { readonly row: readonly NodeRecord<RowNode>[] };

/** The change of a merged range. `null` means that it didn't exist before, or doesn't any more. */
export interface MergedUpdate {
  readonly oldRef: string | null;
  readonly ref: string | null;
  /** The index of a new range in the list. By default, it is added at the end. */
  readonly index?: number;
}

/** Attributes to set. `null` removes an attribute. */
export type AttributeChanges = readonly (readonly [name: string, value: string | number | boolean | null])[];

interface Instruction<Kind extends string, Path> {
  readonly t: Kind;
  readonly path: Path;
  /** Whether the instruction follows from an edit, like calculated values, and wasn't made by the user. */
  readonly sideEffect?: boolean;
  readonly rollback?: boolean;
  /**
   * The secured sections whose cells the instruction changes, and their placeholders for users who can't see these
   * cells.
   */
  readonly sIds?: readonly string[];
  readonly uPh?: unknown;
}

/** Sets a field of the node at the path, or an item of the array there. Without `v`, removes it. */
export interface UpdateElement extends Instruction<typeof SheetOp.UpdateElement, ModelPath> {
  readonly prop: string;
  readonly v?: unknown;
  readonly merge?: boolean;
}

/** The last step of the path is the index of the new item. */
export interface InsertElement extends Instruction<typeof SheetOp.InsertElement, ModelPath> {
  readonly content: unknown;
}

export interface DeleteElement extends Instruction<typeof SheetOp.DeleteElement, ModelPath> {
  readonly content?: unknown;
  /**
   * For strings, formats and authors, which are referred to by index: the item is only deleted if it is last and
   * unused.
   */
  readonly ifUnused?: boolean;
}

export interface MoveElement extends Instruction<typeof SheetOp.MoveElement, ModelPath> {
  readonly newPath: ModelPath;
}

/** Replaces the cells of a range. Row attributes that aren't included are kept. */
export interface UpdateCells extends Instruction<typeof SheetOp.UpdateCells, RangePath> {
  readonly rows: InstructionRows;
  /** Whether only the listed cells are written. A listed cell with only an `r` is removed. */
  readonly sparse?: boolean;
  /** Set for the second half of a cut, when references to the source must follow the cells. */
  readonly cutOptions?: Move;
  /**
   * Set if the instruction undoes a cut. It restores the original formulas, but those of other users must still follow
   * the cells.
   */
  readonly cutBack?: Move;
  /**
   * The sorted rows of the range, including those that stay in place, each with all its cells in the range. Concurrent
   * changes by other users and the hidden state move with their rows.
   */
  readonly movedRows?: readonly (readonly [from: number, to: number])[];
  readonly mergedCellsToInsert?: readonly { readonly ref: string; readonly index?: number }[];
  readonly mergedCellsToDelete?: readonly { readonly ref: string }[];
}

/** Inserts or deletes cells. Formulas, merged ranges and column records are adjusted. */
export interface ShiftCells<Kind extends typeof SheetOp.InsertCells | typeof SheetOp.DeleteCells>
  extends Instruction<Kind, RangePath> {
  readonly md: ShiftAxis;
  /** The content of the inserted range. */
  readonly rows?: InstructionRows;
  /** Records that replace those of their columns after the shift. */
  readonly cols?: readonly ColumnNode[];
  readonly options?: {
    /** Applied after the merged ranges have moved. */
    readonly mergedUpdated?: readonly MergedUpdate[];
    readonly skipFormulasTransform?: boolean;
    /**
     * Set for the deletion that completes a move of rows or columns. The previous steps have skipped the formulas,
     * which are adjusted now.
     */
    readonly rowsColumnsMoveData?: Move;
  };
}

/** Sets attributes of the columns or rows of a range. */
export interface UpdateLines<Kind extends typeof SheetOp.UpdateColumns | typeof SheetOp.UpdateRows>
  extends Instruction<Kind, RangePath> {
  readonly props: AttributeChanges;
}

/** Adds a sheet: an empty one, a copy, or one that was deleted. */
export interface AddWorksheet extends Instruction<typeof SheetOp.AddWorksheet, readonly [sheet: number]> {
  readonly name: string;
  readonly copyIndex?: number;
  readonly rollbackData?: {
    readonly content?: NodeRecord<WorksheetNode> | string;
    readonly sheetId?: number;
    /** The sheet's entry in the workbook. */
    readonly entry?: SheetNode;
  };
}

export type DeleteWorksheet = Instruction<typeof SheetOp.DeleteWorksheet, readonly [sheet: number]>;

export interface MoveWorksheet extends Instruction<typeof SheetOp.MoveWorksheet, readonly [sheet: number]> {
  readonly newId: number;
}

/** A change of a workbook. It can be sent as JSON, and has the same result on every copy of the workbook. */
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

/** The instructions of one step, in order. Its rollback has the same id. */
export interface InstructionCommand {
  readonly bundle: readonly EditInstruction[];
  readonly bundleId?: number;
}
