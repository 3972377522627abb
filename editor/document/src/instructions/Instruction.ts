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
 * Replaces the value at a path; with an empty path, the members that the value names. The last `made` records on the path
 * go with a value that is removed, where they have nothing else to say.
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

/**
 * Changes nothing. It says that what follows in its event accepts or rejects tracked changes. When one user accepts an
 * insertion and another one rejects it at the same time, it stays.
 */
export type Settling = readonly [TreeOp.Empty, { readonly verdict: "accept" | "reject" }];

/** Changes nothing. It says that what follows in its event, up to the next one of its kind, brings a field up to date. */
export type Updating = readonly [TreeOp.Empty, { readonly updated: NodeRef }];

/**
 * Changes nothing. It says that what the next instruction inserts, or the end that it makes, is a part of what a field shows since its
 * update: nobody's words, which go with the field.
 */
export type Computing = readonly [TreeOp.Empty, { readonly resultOf: NodeRef }];

/** Changes nothing. It says that what its event deletes was cut out, and may stand elsewhere as a copy. */
export type Cutting = readonly [TreeOp.Empty, { readonly cut: true }];

/** Changes nothing. It says that a paragraph had been cut out, and is back from that just to go elsewhere. */
export type Pasting = readonly [TreeOp.Empty, { readonly pasted: NodeRef }];

/** Changes nothing. It says that a thread of comments goes on as another one, as the text that it is about was cut out and put elsewhere. */
export type Continuing = readonly [TreeOp.Empty, { readonly thread: NodeRef; readonly goesOnAs: NodeRef }];

/**
 * Changes nothing. It says that these are words that several users have typed in the place of the same ones, at the same moment. Its event
 * leaves them there once.
 */
export type Uniting = readonly [
  TreeOp.Empty,
  { readonly common: NodeRef; readonly offset: number; readonly length: number },
];

/**
 * Changes nothing. When two users replace the same words at the same time, both texts stay, and the event parts them by
 * a space. This says which words those are.
 */
export type Spacing = readonly [
  TreeOp.Empty,
  { readonly spaced: NodeRef; readonly offset: number; readonly length: number },
];

/**
 * Changes nothing. It says that the next instruction strikes out words in place of all who did so, for the sake of a text that has taken their place,
 * or marks the end of that text as new. Once its author undoes it, nobody strikes them out any more, and the end is an old one.
 */
export type Passing = readonly [TreeOp.Empty, { readonly passedTo: NodeRef }];

/**
 * Changes nothing. One user has made a paragraph by splitting another one, and a second user has written into it. This
 * says so, and then the paragraph stays apart also when the first user undoes the split. Where it stands beside another
 * new one, `from`, that holds as long as there are words in that.
 */
export type Parting = readonly [
  TreeOp.Empty,
  { readonly parted: NodeRef; readonly written: NodeRef; readonly from?: NodeRef },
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
  | Settling
  | Updating
  | Computing
  | Continuing
  | Cutting
  | Pasting
  | Uniting
  | Spacing
  | Passing
  | Parting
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
