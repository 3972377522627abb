import { isPlainObject } from "@zorvy/utils";
import type { CursorDirection, DataPath, Snapshot } from "@zorvy/zizove";

/** What an instruction does to the document. The numbers are stored and sent: they never change. */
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

/** What an instruction does to the selection of one user. */
export enum SelectionOp {
  StoreSelection = 101,
  UpdateSelection = 102,
}

/** Instructions name nodes by their ids. */
export type NodeRef = string;

/** A cursor as instructions carry it: a character of a node, and the side of it. */
export type Position = readonly [node: NodeRef, index: number, direction: CursorDirection];

/** From the anchor to the head. */
export type PositionRange = readonly [anchor: Position, head: Position];

/** Stands for the value of a property that is removed, since JSON has no `undefined`. */
export const REMOVED = null;

/** Makes a node, with all in it, and puts it behind the target. Every node of the snapshot has its id. */
export type Insert = readonly [TreeOp.Insert, target: NodeRef, snapshot: Snapshot];
/**
 * `previous`, and `length` for a text, say what goes. With them, an instruction of another user can be moved over this
 * one.
 */
export type Delete = readonly [TreeOp.Delete, node: NodeRef, previous?: NodeRef, length?: number];
/** Puts a node behind the target. */
export type Move = readonly [TreeOp.Move, node: NodeRef, target: NodeRef];
/**
 * Replaces the value at a path; with an empty path, the members that the value names. The last `made` records on the
 * path go with a value that is removed, where they have nothing else to say.
 */
export type Update = readonly [TreeOp.Update, node: NodeRef, path: DataPath, value: unknown, made?: number];
/** Cuts the parent of `first` in two before it. The new one takes after the old one, but for the members in `data`. */
export type Split = readonly [TreeOp.Split, first: NodeRef, newParent: NodeRef, data?: Snapshot];
/** Joins a node with the next one. Where `next` is named it must be that one; `length` is that of a text before. */
export type Union = readonly [TreeOp.Union, node: NodeRef, next?: NodeRef, length?: number];
export type SplitText = readonly [TreeOp.SplitText, node: NodeRef, newNode: NodeRef, offset: number, data?: Snapshot];
export type InsertText = readonly [TreeOp.InsertText, node: NodeRef, offset: number, text: string];
export type DeleteText = readonly [TreeOp.DeleteText, node: NodeRef, offset: number, length: number];

/**
 * Changes nothing. It says of the instructions behind it, up to the next one of its kind, that they are what an event
 * comes to: which event that is, which was the last one that the server had stored for its author, which later events
 * of the author it follows, which event it undoes, and what the author did, where that was something else.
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

/** One step of a change, as plain data that JSON keeps as it is. Offsets count UTF-16 code units. */
export type Instruction = TreeInstruction | SelectionInstruction;

/** A change as it is stored and sent: its instructions in the order in which they are applied. */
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
