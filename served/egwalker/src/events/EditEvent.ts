/** The kinds of changes to a document that are reported by the core, as the first element of an op. */
export enum OpKind {
  Insert = 0,
  Move = 1,
  Delete = 2,
  Update = 3,
  Existed = 4,
  Destroy = 5,
  SetText = 6,
  Selection = 7,
}

/** The kinds of changes to a selection. */
export enum CursorOpKind {
  SetCursor = "SetCursor",
  SetCursorToRight = "SetCursorToRight",
  SetCursorToLeft = "SetCursorToLeft",
  DeleteCursor = "DeleteCursor",
}

/** One operation of an event as JSON-compatible data: its kind, followed by its arguments. */
export type Op = readonly unknown[];

/** A change to a document, as it is stored and sent. */
export interface EditEvent<EventOp extends Op = Op> {
  readonly id: string;
  /** The ids of the events that this one directly follows. */
  readonly frontier: readonly string[];
  /** Whether its author can undo it. */
  readonly undoable: boolean;
  readonly actionName?: string | undefined;
  /** Only set in reports of failures. */
  readonly name?: string | undefined;
  /** The id of the event that this one undoes. The undo is applied before `ops`. */
  readonly undoOf?: string;
  readonly ops?: readonly EventOp[];
  /**
   * Whether the event belongs to the one that it follows. No other event follows a side effect, and both are removed
   * from the graph together.
   */
  sideEffect?: boolean;
}
