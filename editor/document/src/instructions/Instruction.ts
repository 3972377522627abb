import { isPlainObject } from "@zorvy/utils";
import type { CursorDirection, DataPath, Snapshot } from "@zorvy/zizove";

/** The instructions that change the document. The numbers are stored and sent, so they must never change. */
export enum TreeOp {
  Insert = 1,
  Delete = 2,
  Move = 3,
  Update = 4,
  Split = 5,
  Union = 6,
  SplitText = 7,
  InsertText = 8,
  DeleteText = 9,
  DeleteTextAll = 10,
  CreateNode = 11,
  RemoveNode = 12,
  Empty = 13,
  Panic = 14,
}

/** The instructions that change the selection of one user. */
export enum SelectionOp {
  StoreSelection = 101,
  UpdateSelection = 102,
}

/** The id of a node. */
export type NodeRef = string;

/** A cursor in an instruction: a character of a node, and the side of it. */
export type Position = readonly [node: NodeRef, index: number, direction: CursorDirection];

export type PositionRange = readonly [anchor: Position, head: Position];

/** Represents the value of a removed property, since JSON has no `undefined`. */
export const REMOVED = null;

/** Inserts a new node with its descendants after the target. Every node in the snapshot has its id. */
export type Insert = readonly [TreeOp.Insert, target: NodeRef, snapshot: Snapshot];
/** `previous` and, for text, `length` describe the deleted node, so that concurrent instructions can be transformed. */
export type Delete = readonly [TreeOp.Delete, node: NodeRef, previous?: NodeRef, length?: number];
/** Moves a node after the target. */
export type Move = readonly [TreeOp.Move, node: NodeRef, target: NodeRef];
/**
 * Replaces the value at `path` or, if `path` is empty, the members that `value` names. When a value is removed, the
 * last `made` records on its path are removed as well if they are empty.
 */
export type Update = readonly [TreeOp.Update, node: NodeRef, path: DataPath, value: unknown, made?: number];
/**
 * Splits the parent of `first` before that node. The new parent copies the data of the old one, except for the members
 * in `data`.
 */
export type Split = readonly [TreeOp.Split, first: NodeRef, newParent: NodeRef, data?: Snapshot];
/**
 * Joins a node with its next sibling, which must be `next` if given. `length` is the length of the first node if it is
 * text.
 */
export type Union = readonly [TreeOp.Union, node: NodeRef, next?: NodeRef, length?: number];
export type SplitText = readonly [TreeOp.SplitText, node: NodeRef, newNode: NodeRef, offset: number, data?: Snapshot];
export type InsertText = readonly [TreeOp.InsertText, node: NodeRef, offset: number, text: string];
export type DeleteText = readonly [TreeOp.DeleteText, node: NodeRef, offset: number, length: number];

/**
 * Begins the instructions that an event results in, up to the next `Step`. Doesn't change the document itself.
 *
 * `event` is the id of the event, and `after` that of the last event that the server had stored when it was made. `own`
 * are earlier events of the same author that weren't stored yet then. `undoOf` is the event that it undoes, and `ops`
 * are the original instructions of the author if they differ.
 */
export type Step = readonly [
  TreeOp.Empty,
  event?: string,
  after?: string | null,
  own?: readonly string[] | null,
  undoOf?: string | null,
  ops?: readonly TreeInstruction[],
];

export type TreeInstruction =
  | Insert
  | Delete
  | Move
  | Update
  | Split
  | Union
  | SplitText
  | InsertText
  | DeleteText
  | readonly [TreeOp.DeleteTextAll, node: NodeRef]
  | readonly [TreeOp.CreateNode, snapshot: Snapshot]
  | readonly [TreeOp.RemoveNode, node: NodeRef]
  | Step
  | readonly [TreeOp.Panic];

export type UpdateSelection = readonly [SelectionOp.UpdateSelection, userId: number, ranges: readonly PositionRange[]];
export type SelectionInstruction = UpdateSelection | readonly [SelectionOp.StoreSelection, userId: number];

/** One step of a change as plain JSON data. Offsets count UTF-16 code units. */
export type Instruction = TreeInstruction | SelectionInstruction;

/** A change as it is stored and sent, with its instructions in order. */
export interface Command {
  bundle: readonly Instruction[];
}

export function isSelectionInstruction(instruction: Instruction): instruction is SelectionInstruction {
  return instruction[0] === SelectionOp.StoreSelection || instruction[0] === SelectionOp.UpdateSelection;
}

export function isStep(instruction: TreeInstruction): instruction is Step {
  return instruction[0] === TreeOp.Empty && !isPlainObject(instruction[1]);
}

export function isTreeInstruction(instruction: Instruction): instruction is TreeInstruction {
  return !isSelectionInstruction(instruction);
}
