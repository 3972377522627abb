import {
  currentSelection,
  followSelection,
  isStep,
  isTreeInstruction,
  type NodeRef,
  type Step,
  stableCursors,
  type TreeInstruction,
  TreeOp,
  toData,
} from "@zorvy/document-editor/editing";
import { appStore } from "@zorvy/editor-shared";
import { isPlausibleEventId, isValidEventId } from "@zorvy/egwalker";
import { action, compareStructural, idGenerator, logger } from "@zorvy/signals";
import { assert } from "@zorvy/utils";
import { type ModelTreeNode, modelNodeRegistry, ParagraphIdentity, type Snapshot } from "@zorvy/zizove";
import { EventCommandManager } from "./EventCommandManager.ts";
import { MergedParts } from "./MergedParts.ts";
import { checkInstruction, type DocumentStructure } from "./replica/checkInstruction.ts";
import { classifySnapshot } from "./replica/classifySnapshot.ts";
import { isRepair } from "./replica/repairs.ts";
import { trackPositions } from "./trackPositions.ts";

/** Edits of this page that the server hasn't stored yet. */
export interface UnstoredEdits {
  /** Each event starts with the instruction that names it. */
  readonly edits: TreeInstruction[];
  /** At the same index as the edit that each reverts. */
  readonly rollbacks: TreeInstruction[];
  /** The ids of the events that contain the edits, in the history of the web page. */
  readonly events: string[];
  /** The number of edits that belong to events. */
  named: number;
}

/** Stands for the document before its first event. */
const FIRST = "0";

/** The document that the page shows. */
const shown: DocumentStructure = {
  typeOf: (id) => modelNodeRegistry.get(id)?._typeName,
  parentOf: (id) => modelNodeRegistry.get(id)?.parent?._id,
  isThere: (id) => modelNodeRegistry.get(id)?.hasRoot ?? false,
};

/**
 * Keeps a document for which the server stores commands in a fixed order. The page also has them as events, to rebase
 * its own edits on those of others, and to undo them correctly.
 */
export class SharedCommandManager extends EventCommandManager {
  override readonly isEGWalkerCommandManager: boolean = false;
  /** The frontier of the document on the server. */
  #stored: readonly string[] = [];
  /** The last stored event. */
  #last = FIRST;
  /** The last stored event when the history started. */
  #first = FIRST;
  /** The frontier of the document on the server after each event. */
  readonly #versions = new Map<string, readonly string[]>([[FIRST, []]]);
  /** By own unstored event: the last stored event at its creation, and the own events that it follows. */
  readonly #unstored = new Map<string, readonly [after: string, own: readonly string[]]>();

  protected override reset(): void {
    super.reset();
    this.#stored = [];
    this.#last = this.#first = FIRST;
    this.#versions.clear();
    this.#versions.set(FIRST, []);
    this.#unstored.clear();
  }

  /** Returns the instruction that names an event for other users, before its edits. */
  nameOf(id: string, edits: readonly TreeInstruction[]): Step {
    // The original edits are only needed if their author didn't have all stored events. Otherwise, `edits` are the
    // event.
    return this.#nameOf(id, isRepair(id) || !this.#knowsStored(id) ? edits : undefined);
  }

  #knowsStored(id: string): boolean {
    return this.#stored.every((other) => this.core.events.isKnownTo(other, id));
  }

  /** Includes the original ops if the edits differ from them. */
  #nameOf(id: string, edits?: readonly TreeInstruction[]): Step {
    const { undoOf = null, ops, frontier } = this.core.events.get(id)!;
    const made: readonly [string, readonly string[]] =
      this.#unstored.get(id) ??
      (this.#knowsStored(id)
        ? [this.#last, frontier.filter((other) => this.#unstored.has(other))]
        : [this.#first, frontier]);
    this.#unstored.set(id, made);
    return edits && ops && !compareStructural(edits, ops)
      ? [TreeOp.Empty, id, ...made, undoOf, ops]
      : [TreeOp.Empty, id, ...made, undoOf];
  }

  /** Other users may know an event by another `name`, if it is older than the history. */
  confirm(ids: readonly string[], name?: string): void {
    for (const id of ids) {
      this.#last = name ?? id;
      this.#unstored.delete(id);
      if (this.core.events.get(id)) this.#store(id);
      else this.#versions.set(this.#last, this.#stored);
    }
  }

  #store(id: string): void {
    const { frontier } = this.core.events.get(id)!;
    this.#stored = [...this.#stored.filter((other) => !frontier.includes(other)), id];
    this.#versions.set(this.#last, this.#stored);
  }

  /**
   * Applies edits of other users before the own unstored ones. Returns the own edits as they have to be sent now, or
   * `undefined` if the received edits don't fit and nothing has changed.
   */
  receive(foreign: readonly TreeInstruction[], own: readonly UnstoredEdits[]): readonly UnstoredEdits[] | undefined {
    const received = this.#receive(foreign, own);
    return received?.slice(1);
  }

  /** Applies the edits that a closed page has left before the own ones. Returns both, as they have to be sent. */
  restore(edits: readonly TreeInstruction[], own: readonly UnstoredEdits[]): readonly UnstoredEdits[] | undefined {
    return this.#receive(edits, own, false);
  }

  @action #receive(
    foreign: readonly TreeInstruction[],
    own: readonly UnstoredEdits[],
    isStored = true,
    hasBegunAnew = false,
  ): readonly UnstoredEdits[] | undefined {
    this.finishEvent();
    const { events, replica } = this.core;
    this.beforeOthers.fire();
    const followPlaces = trackPositions(replica);
    const restorePlaces = keepAsTheyAre();
    const last = this.#last;
    const parts = new MergedParts();
    const handle = (instruction: TreeInstruction) => {
      this.handle(instruction);
      parts.count();
    };
    // If the history was restarted while the edits of a closed page were restored, it lacks the first of these edits.
    let fits = own.every(
      ({ edits, events: ids }) => (ids.length > 0 || !edits.length) && ids.every((id) => events.get(id)),
    );
    const later = own.flatMap((edits) => edits.events);
    if (fits) events.takeOut(later);
    const done = this.transact("receive", () => {
      this.following(() => {
        for (const { rollbacks } of own.toReversed()) {
          for (const rollback of rollbacks.toReversed()) if (rollback[0] !== TreeOp.Empty) handle(rollback);
        }
      });
      parts.begin();
      for (const { step, edits } of stepsOf(foreign)) {
        const sound = this.#applyValid(step, edits, handle);
        // Not later, because the next step may change data that the replica still has to load from the model.
        const id = fits ? this.#addReceived(step, sound, later, isStored) : undefined;
        fits = id !== undefined;
        parts.end({ bundle: 0, id, step });
      }
      if (fits) this.#reapplyOwn(own, handle, parts);
      else if (hasBegunAnew) this.#restartAfterReceived(own, handle, parts, isStored);
      else this.following(() => this.revert());
    });
    if (!done) return undefined;
    if (!fits && !hasBegunAnew) {
      this.#last = last;
      const known = this.#restartBelow(own);
      restorePlaces();
      return this.#receive(foreign, known, isStored, true);
    }
    // A new history knows no positions. They have moved with the edits instead.
    if (fits) followPlaces();
    this.emitter.emit("afterModelChange", { origin: "remote", ...done });
    const edits = done.command.bundle.filter(isTreeInstruction);
    const rollbacks = done.rollback.bundle.filter(isTreeInstruction).reverse();
    return [undefined, ...own].map((_, bundle) => {
      const all: UnstoredEdits = { edits: [], rollbacks: [], events: parts.eventsOf(bundle), named: 0 };
      for (const { id, step, from, to } of parts.of(bundle)) {
        const part = edits.slice(from, to);
        // The edits of a closed page may not be an event yet.
        const name = step && (step.length > 1 || isStored || !id) ? step : this.#nameOf(id!, part);
        if (name.length > 1) {
          all.edits.push(name);
          all.rollbacks.push([TreeOp.Empty]);
        }
        all.edits.push(...part);
        all.rollbacks.push(...rollbacks.slice(from, to));
      }
      all.named = all.edits.length;
      return all;
    });
  }

  /**
   * Adds the edits of other users to the history. Returns their event, or `undefined` if they don't fit and the history
   * was dropped.
   */
  #addReceived(
    step: Step,
    edits: readonly TreeInstruction[],
    later: readonly string[],
    isStored: boolean,
  ): string | undefined {
    const { core } = this;
    core.isStrict = true;
    try {
      const id = this.#createReceivedEvent(step, edits, later);
      if (isStored) this.confirm([id], step[1]);
      const adopted = this.#adopt();
      if (adopted && isStored) this.#store(adopted);
      return id;
    } catch (error) {
      logger.error("What others have done doesn't fit the history, which begins anew", "command", { error });
      // The replica may be inconsistent, and later events might never finish in it.
      this.forgetCore();
      return undefined;
    } finally {
      core.isStrict = false;
    }
  }

  /** Reapplies the own events after those of other users. */
  #reapplyOwn(own: readonly UnstoredEdits[], handle: (instruction: TreeInstruction) => void, parts: MergedParts): void {
    const { events, replica } = this.core;
    for (const [index, { edits, rollbacks, events: ids }] of own.entries()) {
      // A bundle with rollbacks but without edits was part of the received edits.
      const isBrought = !edits.length && rollbacks.length > 0;
      for (const id of isBrought ? [] : ids) {
        events.putBack([id]);
        this.following(() => replica.updateModel(handle));
        parts.end({ bundle: index + 1, id });
      }
    }
  }

  /**
   * Starts another history after the received edits, with the own ones, because the received edits don't even fit a new
   * history.
   */
  #restartAfterReceived(
    own: readonly UnstoredEdits[],
    handle: (instruction: TreeInstruction) => void,
    parts: MergedParts,
    isStored: boolean,
  ): void {
    parts.forgetEvents();
    const names = parts.of(0).flatMap(({ step }) => step?.[1] ?? []);
    const others = names.filter((name) => isPlausibleEventId(name, this.core.events.currentFrontier));
    if (isStored) this.#last = others.at(-1) ?? this.#last;
    const edits = own.map((bundle) => bundle.edits);
    this.#restartHistory(others, edits, handle, (bundle, id) => parts.end({ bundle: bundle + 1, id }));
  }

  /**
   * Applies the valid edits of other users, and returns them. Every page skips the same edits, so that the documents
   * stay equal.
   */
  #applyValid(
    [, , , , undoOf]: Step,
    edits: readonly TreeInstruction[],
    handle: (instruction: TreeInstruction) => void,
  ): readonly TreeInstruction[] {
    const sound: TreeInstruction[] = [];
    const apply = (edit: TreeInstruction) => {
      try {
        handle(edit);
      } catch (error) {
        // An error shows that the document is inconsistent. While the document is loading, the edit is skipped, because
        // it could never be opened otherwise.
        if (appStore.isDocumentLoaded) throw error;
        logger.error("An edit of another user doesn't fit the document, which is opened without it", "command", {
          error,
        });
        return;
      }
      sound.push(edit);
    };
    const deleted: { readonly parent: NodeRef; readonly snapshot: Snapshot }[] = [];
    for (const edit of edits) {
      try {
        checkInstruction(edit, shown);
      } catch (error) {
        logger.error("An edit of another user is refused", "command", { error });
        continue;
      }
      // The last paragraph, row or section is kept when it is deleted, so it may be inserted where it still exists.
      if (edit[0] === TreeOp.Insert && modelNodeRegistry.get(String(edit[2]._id))?.hasRoot) {
        logger.info("A node that another user inserts is there already", "command", {
          additional: { id: edit[2]._id },
        });
        continue;
      }
      const node = edit[0] === TreeOp.Delete ? modelNodeRegistry.get(edit[1]) : undefined;
      // If an undo removes the only paragraph of a text, the text gets another one, as on the page of the author.
      const mayGo = undoOf && ParagraphIdentity.is(node);
      if (node?.parent && isNeeded(node) && !mayGo) deleted.push({ parent: node.parent._id, snapshot: toData(node) });
      apply(edit);
    }
    for (const { parent, snapshot } of deleted.reverse()) {
      const holder = modelNodeRegistry.get(parent);
      if (!holder?.hasRoot || [...holder.children].some(isNeeded)) continue;
      logger.error("The last paragraph, row or section stays, though another user has deleted it", "command");
      apply([TreeOp.Insert, idGenerator.head(parent), snapshot]);
    }
    return sound;
  }

  /** Restarts the history with the stored document, before the own edits. Returns these with their new events. */
  #restartBelow(own: readonly UnstoredEdits[]): readonly UnstoredEdits[] {
    const undone: TreeInstruction[][] = [];
    this.following(() => {
      for (const { edits, rollbacks } of own.toReversed()) {
        const again = rollbacks.toReversed().map((rollback) => this.applyToTree(rollback));
        undone.unshift(again.reverse().map((edit, index) => edits[index] ?? edit));
      }
    });
    const ids: string[][] = own.map(() => []);
    this.#restartHistory(
      [],
      undone,
      (edit) => this.applyToTree(edit),
      (bundle, id) => ids[bundle]!.push(id),
    );
    return own.map((edits, index) => ({ ...edits, events: ids[index]! }));
  }

  /**
   * Drops all events, including those just received, and creates new ones for the own bundles, as far as they still
   * apply.
   */
  #restartHistory(
    others: readonly string[],
    own: readonly (readonly TreeInstruction[])[],
    handle: (instruction: TreeInstruction) => void,
    add: (bundle: number, id: string) => void,
  ): void {
    this.forgetEvents(others);
    this.#first = this.#last;
    this.#stored = [];
    this.#versions.clear();
    this.#versions.set(this.#last, []);
    this.#unstored.clear();
    const { events, replica } = this.core;
    for (const [bundle, instructions] of own.entries()) {
      for (const { step, edits } of stepsOf(instructions)) {
        const ops = edits.filter((edit) => {
          try {
            handle(edit);
            return true;
          } catch (error) {
            logger.info("An own edit no longer applies", "command", { error });
            return false;
          }
        });
        const event = events.createEvent({ ops, ...(step[1] && { id: step[1] }) });
        assert(events.add(event), "The replica refuses what the model has taken");
        replica.commit();
        add(bundle, event.id);
      }
    }
  }

  /** Creates an event for edits of other users that the model already has. */
  #createReceivedEvent(
    [, name, after, own, undoOf, ops]: Step,
    edits: readonly TreeInstruction[],
    later: readonly string[],
  ): string {
    const { events, replica } = this.core;
    const id = isPlausibleEventId(name, events.currentFrontier) ? name : undefined;
    const known = after ? this.#versions.get(after) : undefined;
    if (id && after) this.#unstored.set(id, [after, own ?? []]);
    const needed = [...(own ?? []), ...(undoOf ? [undoOf] : [])];
    if (id && known && !events.get(id) && needed.every((other) => events.get(other))) {
      const frontier = [...new Set([...known, ...(own ?? [])])];
      events.putBack(later);
      events.merge([{ id, frontier, undoable: false, ...(undoOf ? { undoOf } : { ops: ops ?? edits }) }]);
      events.takeOut(later);
      replica.noteChanged(edits);
      return id;
    }
    // Edits of closed pages are treated as consecutive, not as concurrent.
    const below = [...this.#unstored.keys()].filter((other) => events.get(other) && !later.includes(other));
    const frontier = [...new Set([...this.#stored, ...below])];
    // An event from before the history was restarted may not be able to follow later ones.
    const isNamed = isValidEventId(name, frontier);
    const event = events.createEvent({ frontier, ops: edits, undoable: false, ...(isNamed && { id: name }) });
    assert(events.add(event), "The replica has refused what others have done");
    return event.id;
  }

  /**
   * Makes the replica equal to the model. Merging edits of other users can have another result than applying them.
   */
  #adopt(): string | undefined {
    const { events, replica } = this.core;
    const rollbacks: TreeInstruction[] = [];
    this.following(() => {
      replica.updateModel((instruction) => rollbacks.unshift(this.applyToTree(instruction)), true);
      for (const rollback of rollbacks) this.applyToTree(rollback);
    });
    if (!rollbacks.length) return undefined;
    const event = events.createEvent({ frontier: this.#stored, ops: rollbacks, undoable: false });
    assert(
      replica.adopt(() => events.add(event)),
      "The replica can't follow the model",
    );
    replica.commit();
    return event.id;
  }
}

/** Returns a function that resets the selection and all tracked positions to their current values. */
function keepAsTheyAre(): () => void {
  const selection = currentSelection();
  const followPlaces = stableCursors.keepThrough((position) => ({ get: () => position, release() {} }));
  return () => {
    followPlaces();
    followSelection(selection);
  };
}

function isNeeded({ _typeName }: ModelTreeNode): boolean {
  return classifySnapshot({ _typeName }).isNeeded === true;
}

/** Divides instructions by event. Older pages don't name their events. */
function* stepsOf(instructions: readonly TreeInstruction[]): Iterable<{ step: Step; edits: TreeInstruction[] }> {
  let [step, edits]: [Step, TreeInstruction[]] = [[TreeOp.Empty], []];
  const isAny = () => edits.length > 0 || step.length > 1;
  for (const instruction of instructions) {
    if (!isStep(instruction)) edits.push(instruction);
    else {
      if (isAny()) yield { step, edits };
      [step, edits] = [instruction, []];
    }
  }
  if (isAny()) yield { step, edits };
}
