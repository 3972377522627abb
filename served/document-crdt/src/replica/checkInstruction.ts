import { type NodeRef, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import { idGenerator } from "@zorvy/signals";
import { isPlainObject, VError } from "@zorvy/utils";
import {
  canHaveChild,
  canHaveId,
  findNodeType,
  isValidMemberValue,
  isValidNodeData,
  type ModelTreeNode,
  type Snapshot,
  TextIdentity,
} from "@zorvy/zizove";
import { storiesIn } from "./StoredDocument.ts";

type TreeClass = typeof ModelTreeNode;

/** The document for which an instruction was made. */
export interface DocumentStructure {
  /** Returns the type name of a node, or `undefined` if it doesn't exist. */
  typeOf(id: NodeRef): string | undefined;
  parentOf(id: NodeRef): NodeRef | undefined;
  isThere(id: NodeRef): boolean;
}

/** Returns the snapshots of all nodes that an instruction creates. Those of a split have no type. */
export function createdNodesOf([op, , second, value]: TreeInstruction): Snapshot[] {
  if (op === TreeOp.Insert) return nodesIn([second]);
  if (op === TreeOp.Split || op === TreeOp.SplitText) return [{ _id: second }];
  return op === TreeOp.Update ? nodesIn(storiesIn(value)) : [];
}

function nodesIn(snapshots: unknown): Snapshot[] {
  if (!Array.isArray(snapshots)) return [];
  return snapshots.filter(isPlainObject).flatMap((snapshot) => [snapshot, ...nodesIn(snapshot.children)]);
}

/**
 * Throws if an instruction would create invalid nodes, or nodes at invalid positions, which no replica may accept.
 * Doesn't check whether the instruction can be applied.
 */
export function checkInstruction(instruction: TreeInstruction, places: DocumentStructure): void {
  if (!isSound(instruction, places) || !canBeMade(createdNodesOf(instruction), places)) {
    throw new VError("An instruction would leave the document unsound", {
      additional: {
        op: instruction[0],
        id: instruction[1],
        ...(instruction[0] === TreeOp.Update && { path: instruction[2] }),
      },
    });
  }
}

/** Caches valid snapshots, which may be large: received ones are checked for the page and again for the history. */
const sound = new WeakSet<Snapshot>();

function isSoundNode(snapshot: Snapshot): boolean {
  const isIt = sound.has(snapshot) || isValidNodeData(snapshot);
  if (isIt) sound.add(snapshot);
  return isIt;
}

function isSound(instruction: TreeInstruction, places: DocumentStructure): boolean {
  switch (instruction[0]) {
    case TreeOp.Insert: {
      const [, target, snapshot] = instruction;
      return isSoundNode(snapshot) && fits(classNamed(snapshot._typeName), target, places);
    }
    case TreeOp.CreateNode:
      return isSoundNode(instruction[1]);
    case TreeOp.Move: {
      const [, id, target] = instruction;
      return isChild(id, places) && !isIn(target, id, places) && fits(classOf(id, places), target, places);
    }
    case TreeOp.Delete:
      return isChild(instruction[1], places);
    case TreeOp.Update: {
      const [, id, path, value] = instruction;
      return isSoundChange(classOf(id, places), path, value);
    }
    case TreeOp.Split: {
      const [, first, id, data] = instruction;
      return isSoundHalf(classOf(holderOf(first, places), places), id, data);
    }
    case TreeOp.SplitText: {
      const [, text, id, , data] = instruction;
      return isSoundHalf(classOf(text, places), id, data);
    }
    default:
      return true;
  }
}

/** Whether no two of the nodes have the same id, and no existing node of another type has one of the ids. */
function canBeMade(nodes: readonly Snapshot[], places: DocumentStructure): boolean {
  const isFree = ({ _id, _typeName }: Snapshot) => !places.isThere(_id) || places.typeOf(_id) === _typeName;
  return new Set(nodes.map(({ _id }) => _id)).size === nodes.length && nodes.every(isFree);
}

/** Missing nodes aren't checked here. */
function fits(Class: TreeClass | undefined, target: NodeRef, places: DocumentStructure): boolean {
  const Parent = classOf(holderOf(target, places), places);
  return !Class || !Parent || canHaveChild(Parent, Class);
}

/** Whether a node can be removed from its parent, unlike the roots of stories and sentinels. */
function isChild(id: NodeRef, places: DocumentStructure): boolean {
  return idGenerator.parentOfHeadOrTail(id) === id && (!places.typeOf(id) || places.parentOf(id) !== undefined);
}

function isIn(id: NodeRef, outer: NodeRef, places: DocumentStructure): boolean {
  for (let above = holderOf(id, places); above !== undefined; above = places.parentOf(above))
    if (above === outer) return true;
  return false;
}

/** Returns the parent of a node or sentinel. */
function holderOf(id: NodeRef, places: DocumentStructure): NodeRef | undefined {
  const holder = idGenerator.parentOfHeadOrTail(id);
  return holder === id ? places.parentOf(id) : holder;
}

function classOf(id: NodeRef | undefined, places: DocumentStructure): TreeClass | undefined {
  if (id === undefined) return undefined;
  const Class = classNamed(places.typeOf(idGenerator.parentOfHeadOrTail(id)));
  if (idGenerator.isHead(id)) return Class?.Head as TreeClass | undefined;
  return (idGenerator.isTail(id) ? Class?.Tail : Class) as TreeClass | undefined;
}

function classNamed(name: string | undefined): TreeClass | undefined {
  return name === undefined ? undefined : findNodeType(name);
}

/** The text itself is changed by other instructions. */
function isSoundChange(Class: TreeClass | undefined, path: readonly string[], value: unknown): boolean {
  if (!Class) return true;
  const isText = Class._typeName === TextIdentity._typeName;
  if (isText && (path[0] ?? "value") === "value" && (path.length || Object.hasOwn(Object(value), "value")))
    return false;
  return isValidMemberValue(Class, path, value);
}

function isSoundHalf(Class: TreeClass | undefined, id: NodeRef, data: Snapshot | null | undefined): boolean {
  const { head, tail, ...own } = data ?? {};
  return (
    canHaveId(Class, id) &&
    isSoundChange(Class, [], own) &&
    isSoundChange(Class?.Head as TreeClass, [], head ?? {}) &&
    isSoundChange(Class?.Tail as TreeClass, [], tail ?? {})
  );
}
