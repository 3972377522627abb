/** What the core reports of a changed document, as the first element of an op. */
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

/** What is reported of a selection. */
export enum CursorOpKind {
  SetCursor = "SetCursor",
  SetCursorToRight = "SetCursorToRight",
  SetCursorToLeft = "SetCursorToLeft",
  DeleteCursor = "DeleteCursor",
}

/** One step of an event: its kind, and what that kind needs. It is plain data that JSON keeps as it is. */
export type Op = readonly unknown[];

/** A change to a document, as it is stored and sent. */
export interface EditEvent<EventOp extends Op = Op> {
  readonly id: string;
  /** The events that this one follows directly. */
  readonly frontier: readonly string[];
  /** Whether the user who made it can undo it. */
  readonly undoable: boolean;
  readonly actionName?: string | undefined;
  /** Only reports of failures have it. */
  readonly name?: string | undefined;
  /** The event that this one undoes. Its own ops come after that. */
  readonly undoOf?: string;
  readonly ops?: readonly EventOp[];
  /** It belongs to the event that it follows: no other event follows it, and both leave the graph together. */
  sideEffect?: boolean;
}
