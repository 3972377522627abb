/*
 * Carries out instructions on the live node tree and builds each undo from the state that it finds
 * there. The functions look nodes up by id in the shared registry, through finders that throw if
 * the instruction doesn't fit the tree. They read what the inverse needs before that is lost,
 * relink nodes or change values, and have `stableCursors` move the cursors concerned. An inverse
 * describes the tree right after its own instruction, so several of them must be applied in
 * reverse order.
 */
import { VError, VUnreachableError } from "@zorvy/utils";
import {
  AnchorEndNode,
  type DataPath,
  getValueAt,
  isInReadOnlyText,
  ModelTreeNode,
  modelNodeRegistry,
  type Snapshot,
  setValueAt,
  TextIdentity,
  type TextNode,
} from "@zorvy/zizove";
import {
  type Delete,
  type DeleteText,
  type Insert,
  type InsertText,
  type Move,
  type NodeRef,
  REMOVED,
  type Split,
  type SplitText,
  type TreeInstruction,
  TreeOp,
  type Union,
  type Update,
} from "./Instruction.ts";
import { stableCursors } from "./StableCursors.ts";
import { applyDifference, differenceTo, isEmptyData, secondHalfDataOf, toData } from "./snapshots.ts";

/**
 * Applies an instruction and returns the inverse one. The result depends on the document alone, so all copies of it end
 * up equal. An invalid instruction throws before anything has changed.
 */
export function applyInstruction(instruction: TreeInstruction): TreeInstruction {
  switch (instruction[0]) {
    case TreeOp.Insert:
      return insert(instruction);
    case TreeOp.Delete:
      return remove(instruction);
    case TreeOp.Move:
      return move(instruction);
    case TreeOp.Update:
      return update(instruction);
    case TreeOp.Split:
      return split(instruction);
    case TreeOp.Union:
      return union(instruction);
    case TreeOp.SplitText:
      return splitText(instruction);
    case TreeOp.InsertText:
      return insertText(instruction);
    case TreeOp.DeleteText:
      return deleteText(instruction);
    // Runs as a `DeleteText` over the whole length, so its inverse is an `InsertText` at 0 with
    // all of the text.
    case TreeOp.DeleteTextAll:
      return deleteText([TreeOp.DeleteText, instruction[1], 0, findText(instruction[1]).length]);
    case TreeOp.CreateNode:
      return [TreeOp.RemoveNode, createNode(instruction[1])._id];
    case TreeOp.RemoveNode:
      return removeNode(instruction[1]);
    case TreeOp.Empty:
    case TreeOp.Panic:
      return [TreeOp.Empty];
    default:
      throw new VUnreachableError(instruction);
  }
}

/** Returns the instruction that deletes a node in its present state. */
export function createDeletion(node: ModelTreeNode): Delete {
  // The node must still be linked, or just have been, as its previous sibling is where the inverse
  // puts it back.
  const previous = node.prevSibling!._id;
  return TextIdentity.is(node) ? [TreeOp.Delete, node._id, previous, node.length] : [TreeOp.Delete, node._id, previous];
}

/** Returns the instruction that joins a node with its next sibling in their present state. */
export function createUnion(node: ModelTreeNode): Union {
  const next = node.nextSibling!._id;
  return TextIdentity.is(node) ? [TreeOp.Union, node._id, next, node.length] : [TreeOp.Union, node._id, next];
}

function insert([, targetId, snapshot]: Insert): Delete {
  // The target is checked first, so that a bad one throws before a node has been created.
  const target = findPlace(targetId);
  return createDeletion(createNode(snapshot).appendToTarget(target));
}

/** The command may have created the node already and still use it, so that object is inserted. */
function createNode(snapshot: Snapshot): ModelTreeNode {
  const { _id: id } = snapshot;
  if (typeof id !== "string") throw new VError("String node id is required");
  const known = modelNodeRegistry.get(id);
  // Only a node outside the document may be reused. One that is already in it would otherwise be
  // torn from its place.
  if (known?.hasRoot) throw new VError("Node already exists", { additional: { id } });
  // An anchor node creates its own end marker, which isn't linked to the restored one.
  return known && !(known instanceof AnchorEndNode) ? known : (ModelTreeNode.from(snapshot) as ModelTreeNode);
}

function removeNode(targetId: NodeRef): TreeInstruction {
  const node = find(targetId);
  // This is only for nodes that aren't in the document. Those that are go through `remove`, which
  // also moves the cursors out.
  if (node.hasRoot) refuse("Cant remove. Target node is part of the document", targetId);
  const snapshot = toData(node);
  node.destroy();
  return [TreeOp.CreateNode, snapshot];
}

function remove([, targetId]: Delete): Insert {
  const node = findChild(targetId);
  // The rollback and the cursors both depend on the node's siblings, so they come before
  // `removeSelf`.
  const rollback: Insert = [TreeOp.Insert, node.prevSibling!._id, toData(node)];
  stableCursors.leave(node);
  node.removeSelf();
  return rollback;
}

function move([, nodeId, targetId]: Move): Move {
  const [node, target] = [findChild(nodeId), findPlace(targetId)];
  // Walks up from the target, since a node that is put below itself would cut its branch off from
  // the document.
  for (let above = target.parent; above; above = above.parent) {
    if (above === node) refuse("Cant move a node into itself", targetId);
  }
  // Read before the node moves. With children A, B, C, moving C after A gives A, C, B, and the
  // inverse moves C after B.
  const rollback: Move = [TreeOp.Move, nodeId, node.prevSibling!._id];
  node.appendToTarget(target);
  return rollback;
}

function update([, targetId, path, value, made = 0]: Update): Update {
  const node = find(targetId);
  // With an empty path, each member is set on its own, and the old values (index 3 of each
  // inverse) are gathered under the same keys.
  if (!path.length) {
    const members = Object.entries(value as Snapshot);
    const previous = members.map(([key, member]) => [key, update([TreeOp.Update, targetId, [key], member])[3]]);
    return [TreeOp.Update, targetId, path, Object.fromEntries(previous)];
  }
  const previous = toData(getValueAt(node, path));
  // Must be counted before `setValueAt`, as the inverse has to know which records weren't there
  // yet.
  const missing = countMissingRecords(node, path);
  setValueAt(node, path, value === REMOVED ? undefined : value);
  // Goes from the innermost record outwards and stops at the first one that still holds something,
  // so data that was added there since is kept.
  for (let up = 1; up <= made && isEmptyData(getValueAt(node, path.slice(0, -up))); up++) {
    setValueAt(node, path.slice(0, -up), undefined);
  }
  return missing ? [TreeOp.Update, targetId, path, previous, missing] : [TreeOp.Update, targetId, path, previous];
}

function countMissingRecords(node: ModelTreeNode, path: DataPath): number {
  let count = 0;
  // For the path a, b, c where a is missing, both a.b and a are undefined, which gives 2. The full
  // path itself isn't counted.
  while (count + 1 < path.length && getValueAt(node, path.slice(0, -count - 1)) === undefined) count++;
  return count;
}

function split([, targetId, newParentId, data]: Split): Union {
  const first = find(targetId, "Cant split. Target node not found");
  const { parent } = first;
  // The root has no parent and can't be split. A tail is allowed as `first`: then no child moves,
  // and the new parent is empty.
  if (!parent?.parent || first === parent.head) refuse("Cant split. Target node has no parent to split", targetId);
  if (modelNodeRegistry.has(newParentId)) {
    throw new VError("Cant split. New parent node already exists", { additional: { newParentId } });
  }
  const second = createSecondHalf(parent, newParentId, data);
  for (let node = first; node !== parent.tail; ) {
    // The next sibling is read first, because `append` links the node into the second half.
    const next = node.nextSibling!;
    second.append(node);
    node = next;
  }
  // The old end node now closes the first half, so cursors at the end of the content go on to the
  // new end.
  stableCursors.pass(parent.tail!, second.tail!);
  return createUnion(parent);
}

function createSecondHalf(node: ModelTreeNode, id: NodeRef, data: Snapshot | undefined): ModelTreeNode {
  // The id comes last, so that nothing in the data can replace it.
  const snapshot = { ...applyDifference(secondHalfDataOf(node, id), data), _id: id };
  return (ModelTreeNode.from(snapshot) as ModelTreeNode).appendToTarget(node);
}

function union(instruction: Union): Split | SplitText {
  const [, targetId, nextId] = instruction;
  const node = find(targetId, "Cant union. Target node not found");
  const next = node.nextSibling;
  if (!next) refuse("Cant union. Target node is a Tail node", targetId);
  if (next._typeName !== node._typeName) {
    const additional = { targetTypeName: node._typeName, nextTypeName: next._typeName };
    throw new VError("Cant union. Not matched types", { additional });
  }
  if (nextId !== undefined && next._id !== nextId) refuse("Cant union. Another node follows the target", targetId);
  if (node.isLeaf && !TextIdentity.is(node)) refuse("Cant union. Target node is a LeafNode", targetId);
  // Compares the next node with what a split would produce, while both are intact. Only a
  // difference has to go into the rollback.
  const data = differenceTo(next, secondHalfDataOf(node, next._id));
  const rest = data ? ([data] as const) : ([] as const);

  if (TextIdentity.is(node)) {
    const rollback: SplitText = [TreeOp.SplitText, targetId, next._id, node.length, ...rest];
    // Built before the texts are joined, since its length must be that of the first text alone:
    // with "Hello" and " world" it is 5, not 11.
    const joined = createUnion(node);
    node.value += (next as TextNode).value;
    stableCursors.follow(next, joined);
    next.removeSelf();
    return rollback;
  }
  // The last child, or the head if there is none. What follows it after the loop is the first node
  // that came over, or the tail if `next` was empty.
  const junction = node.tail!.prevSibling!;
  while (next.head!.nextSibling !== next.tail) node.append(next.head!.nextSibling!);
  const first = junction.nextSibling!;
  // This order matters: the other way round, cursors from the end of `next` would reach the old
  // tail first and then be sent on to the junction.
  stableCursors.pass(node.tail!, first);
  stableCursors.pass(next.tail!, node.tail!);
  // Cursors may refer to the joined node's start or, if the node before it was deleted, to the node itself.
  stableCursors.leave(next, first);
  const rollback: Split = [TreeOp.Split, first._id, next._id, ...rest];
  next.removeSelf();
  return rollback;
}

function splitText(instruction: SplitText): Union {
  const [, targetId, nextId, offset, data] = instruction;
  const node = findText(targetId, offset);
  if (modelNodeRegistry.has(nextId)) throw new VError("Next node already exists", { additional: { nextId } });
  const second = createSecondHalf(node, nextId, data) as TextNode;
  // Takes the second part before the first one is cut. "Hello world" at 5 gives "Hello" and "
  // world", and the inverse carries the length 5.
  second.value = node.value.slice(offset);
  node.value = node.value.slice(0, offset);
  stableCursors.follow(node, instruction);
  return createUnion(node);
}

function insertText(instruction: InsertText): DeleteText {
  const [, targetId, offset, text] = instruction;
  const node = findText(targetId, offset);
  node.value = node.value.slice(0, offset) + text + node.value.slice(offset);
  stableCursors.follow(node, instruction);
  return [TreeOp.DeleteText, targetId, offset, text.length];
}

function deleteText(instruction: DeleteText): InsertText {
  const [, targetId, offset, length] = instruction;
  const node = findText(targetId, offset, length);
  const text = node.value.slice(offset, offset + length);
  // Comes before the text changes, so that the `beforeLoss` callbacks run while the characters are
  // still there.
  stableCursors.beforeDeleting(node, offset, length);
  node.value = node.value.slice(0, offset) + node.value.slice(offset + length);
  stableCursors.follow(node, instruction);
  return [TreeOp.InsertText, targetId, offset, text];
}

/**
 * Also finds nodes that were created but not inserted yet, so these can be changed before they
 * enter the document.
 */
function find(targetId: NodeRef, complaint = "Target node not found"): ModelTreeNode {
  const node = modelNodeRegistry.get(targetId);
  if (!node) refuse(complaint, targetId);
  if (isInReadOnlyText(node)) refuse("Notes and text boxes can't be changed", targetId);
  return node;
}

/** Finds a node that can be removed from its parent. */
function findChild(targetId: NodeRef): ModelTreeNode {
  const node = find(targetId);
  if (!node.prevSibling || node.isSentinel) refuse("Target node is no child of another one", targetId);
  return node;
}

/** Finds a node that other nodes can be inserted after. */
function findPlace(targetId: NodeRef): ModelTreeNode {
  // A head is a valid place, as what follows it becomes the first child. A tail isn't.
  const node = find(targetId);
  if (!node.nextSibling) refuse("Nothing can follow the target node", targetId);
  return node;
}

function findText(targetId: NodeRef, offset = 0, length = 0): TextNode {
  const node = find(targetId);
  if (!TextIdentity.is(node)) refuse("Target node is not a TextNode", targetId);
  // The offset may equal the length, which means the end of the text. In a text of 5, offset 4
  // with length 2 is refused. The negated form refuses NaN too.
  if (!(offset >= 0 && length >= 0 && offset + length <= node.length)) refuse("The text is too short", targetId);
  return node;
}

/**
 * The return type `never` lets callers use the node as found after the check.
 */
function refuse(message: string, targetId: NodeRef): never {
  throw new VError(message, { additional: { targetId } });
}
