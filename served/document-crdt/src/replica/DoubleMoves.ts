import { isStep, type TreeInstruction, TreeOp } from "@zorvy/document-editor/editing";
import {
  compareOpIds,
  type EditEvent,
  type EventManager,
  eventOf,
  proposedParts,
  removedLetters,
  undoneLetters,
} from "@zorvy/egwalker";
import type { Snapshot } from "@zorvy/zizove";
import { TableColumns } from "./TableColumns.ts";

type Events = EventManager<TreeInstruction, never>;

/** An event that has left struck-out copies of what it moves in the old place. */
interface Move {
  readonly event: string;
  /** Its first op that did so. */
  readonly opId: string;
  /** How much it has left there. */
  length: number;
  /** The moves of others who didn't know of it, nor this one's author of theirs. */
  beside?: Move[];
}

/**
 * Sees to it that only one of those counts who have moved the same text at the same moment as a tracked change. All their copies would be there once
 * the changes are rejected.
 */
export class DoubleMoves {
  readonly #moves = new Map<string, Move>();
  /** The events that accept or reject changes. */
  readonly #verdicts = new Set<string>();

  /** Has to be told of each instruction. */
  note(instruction: TreeInstruction, opId: string): void {
    const event = eventOf(opId);
    const [op, , value] = instruction;
    if (op === TreeOp.Insert && isStruck(value as Snapshot)) {
      const move = this.#moves.get(event) ?? { event, opId, length: 0 };
      move.length += lengthOf(value as Snapshot);
      this.#moves.set(event, move);
    }
    if (op === TreeOp.Empty && !isStep(instruction) && "verdict" in instruction[1]) this.#verdicts.add(event);
  }

  /** Returns a move that is to be undone for the sake of another one. */
  findDouble(events: Events): string | undefined {
    return this.#sort(events).double.find(({ event }) => !events.isUndone(event))?.event;
  }

  /** Returns the events that have undone a move which counts now, as the other one doesn't any more. */
  findNeedless(events: Events): string[] {
    const undoing = this.#sort(events).single.flatMap(({ event }) => undoingOf(events, event));
    return undoing.filter((id) => !events.isUndone(id));
  }

  #sort(events: Events): { readonly single: readonly Move[]; readonly double: readonly Move[] } {
    const [single, double]: [Move[], Move[]] = [[], []];
    const moves = this.#findBeside(events).filter(({ event }) => !isTakenBack(events, event));
    const settled = new Set(moves.filter((move) => this.#isSettled(events, move)));
    const moved = new Map(moves.map((move) => [move, new Set(proposedParts(events.controlsOf(move.event)))]));
    // What was accepted or rejected can't be undone any more. Of the others, that one counts which moves most.
    moves.sort(
      (a, b) => Number(settled.has(b)) - Number(settled.has(a)) || b.length - a.length || compareOpIds(b.opId, a.opId),
    );
    for (const move of moves) {
      const isSame = (other: Move) => [...moved.get(move)!].some((part) => moved.get(other)!.has(part));
      const isDouble = !settled.has(move) && single.some((other) => move.beside!.includes(other) && isSame(other));
      (isDouble ? double : single).push(move);
    }
    return { single, double };
  }

  /** Returns the moves that others have made beside each other. */
  #findBeside(events: Events): Move[] {
    // What is permanent stays.
    for (const known of [this.#moves, this.#verdicts])
      for (const event of known.keys()) if (!events.get(event)) known.delete(event);
    const moves = [...this.#moves.values()];
    for (const move of moves) {
      if (move.beside) continue;
      const isUnknown = ({ event }: Move) =>
        !events.isKnownTo(event, move.event) && !events.isKnownTo(move.event, event);
      move.beside = moves.filter((other) => other !== move && isUnknown(other));
      for (const other of move.beside) if (!other.beside?.includes(move)) other.beside?.push(move);
    }
    return moves.filter(({ beside }) => beside!.length);
  }

  /** Whether somebody has accepted or rejected a move who found it in effect. */
  #isSettled(events: Events, { event }: Move): boolean {
    const found = [...this.#verdicts].filter((id) => wasInEffect(events, event, id) && !events.isUndone(id));
    if (!found.length) return false;
    const controls = [...events.controlsOf(event)];
    const parts = new Set([...proposedParts(controls), ...undoneLetters(controls).typed]);
    return found.some((id) => removedLetters(events.controlsOf(id)).some((letters) => parts.has(letters)));
  }
}

/** The events that have undone a move for the sake of another one. */
function undoingOf(events: Events, move: string): string[] {
  return events.events.flatMap(({ id, undoOf }) => (undoOf === move && TableColumns.isFitting(id) ? id : []));
}

/** Whether the author of an event knew another one that nobody had undone. */
function wasInEffect(events: Events, id: string, event: string): boolean {
  const isUndoing = (other: EditEvent<TreeInstruction>) => other.undoOf === id && wasInEffect(events, other.id, event);
  return events.isKnownTo(id, event) && !events.events.some(isUndoing);
}

/** Whether its author has undone a move, and not just a page that knows of another one. */
export function isTakenBack(events: Events, move: string): boolean {
  return events.events.some(({ id, undoOf }) => undoOf === move && !TableColumns.isFitting(id) && !events.isUndone(id));
}

function isStruck({ del, tail }: Snapshot): boolean {
  return Boolean(del ?? tail?.del);
}

function lengthOf({ value, children = [] }: Snapshot): number {
  return children.reduce((sum: number, child: Snapshot) => sum + lengthOf(child), value?.length ?? 1);
}
