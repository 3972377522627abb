import { idGenerator } from "@zorvy/signals";
import type { Snapshot } from "@zorvy/zizove";
import {
  type Command,
  type Delete,
  type Insert,
  type Instruction,
  type NodeRef,
  type TreeInstruction,
  TreeOp,
} from "../../instructions/Instruction.ts";
import type { AppliedCommand } from "../CommandManager.ts";
import { emptied, isText, placesOfWords, type SurvivingNode } from "./survivingNode.ts";
import { transformBundles } from "./transform.ts";

type Bundle = readonly Instruction[];

interface Kept {
  /** One's own bundles, which delete no more of a node than was in it when others have written there. */
  readonly own: readonly Bundle[];
  /** Makes such nodes again, without what was in them, where one's own commands have deleted them whole. */
  readonly insertions: Bundle;
}

/**
 * Changes one's own commands so that they delete nothing that others have written meanwhile. Both were made for the same
 * document.
 */
export function keepForeignWords(commands: readonly AppliedCommand[], foreign: Bundle): Kept {
  const own = commands.map(({ command }) => command.bundle);
  const hasDeletion = own.some((bundle) => bundle.some(([op]) => op === TreeOp.Delete));
  const written = new Set(hasDeletion ? placesOfWords(foreign) : []);
  if (!written.size) return { own, insertions: [] };
  // What stood behind a node that one has deleted stands behind the one before it then.
  const beside = new Set<NodeRef>();
  let insertions: Bundle = [];
  const changed = commands.map(({ command, rollback }) =>
    command.bundle.flatMap((instruction, index) => {
      followPlaces(written, instruction);
      const kept =
        instruction[0] === TreeOp.Delete ? keep(instruction, restorationOf(instruction, index, rollback)) : undefined;
      const [moved, passed] = transformBundles(kept?.deletions ?? [instruction], insertions);
      insertions = kept ? [kept.insertion, ...passed] : passed;
      return moved;
    }),
  );
  return { own: changed, insertions };

  function keep([, id, , length]: Delete, restoration: Insert | undefined): SurvivingNode | undefined {
    if (!restoration) return undefined;
    const [, previous, node] = restoration;
    const isHolding = holdsAny(node, written) || holdsAny(node, beside);
    if (isHolding || written.has(id) || beside.has(id)) beside.add(previous);
    if (!isHolding) return undefined;
    const kept = emptied(restoration, written);
    return isText(node) && length ? { ...kept, deletions: [[TreeOp.DeleteText, id, 0, length]] } : kept;
  }
}

/** Notes where one's own instruction has put the places at which others have written: rather too many than too few. */
function followPlaces(places: Set<NodeRef>, instruction: Instruction): void {
  const [op, node, other] = instruction as TreeInstruction;
  if (op === TreeOp.SplitText && places.has(node)) places.add(other);
  if (op !== TreeOp.Union || other === undefined) return;
  if (places.has(other)) places.add(node);
  if (places.has(idGenerator.head(other))) places.add(idGenerator.head(node));
}

/** What undoes a deletion: mostly the instruction at its place, since they are undone from the last to the first. */
function restorationOf([, node]: Delete, index: number, { bundle }: Command): Insert | undefined {
  const isOfNode = (other: Instruction | undefined): other is Insert =>
    other?.[0] === TreeOp.Insert && other[2]._id === node;
  const opposite = bundle.at(-1 - index);
  return isOfNode(opposite) ? opposite : bundle.find(isOfNode);
}

function holdsAny(node: Snapshot, places: ReadonlySet<NodeRef>): boolean {
  const inside = places.size ? nodesInside(node) : places;
  return [...places].some((place) => {
    const owner = idGenerator.parentOfHeadOrTail(place);
    return inside.has(owner) || (owner === node._id && (owner !== place || isText(node)));
  });
}

/** The history is asked again with each letter that others type. */
const known = new WeakMap<Snapshot, ReadonlySet<NodeRef>>();

function nodesInside(node: Snapshot): ReadonlySet<NodeRef> {
  const ids = known.get(node) ?? new Set(idsBelow(node));
  known.set(node, ids);
  return ids;
}

function* idsBelow({ children = [] }: Snapshot): Iterable<NodeRef> {
  for (const child of children as Snapshot[]) {
    yield child._id;
    yield* idsBelow(child);
  }
}
