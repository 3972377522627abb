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
import { isEventIdBeside, isPossibleEventId } from "@zorvy/egwalker";
import { action, compareStructural, idGenerator, logger } from "@zorvy/signals";
import { assert } from "@zorvy/utils";
import { type ModelTreeNode, modelNodeRegistry, ParagraphIdentity, type Snapshot } from "@zorvy/zizove";
import { EventCommandManager } from "./EventCommandManager.ts";
import { keepPlaces } from "./keepPlaces.ts";
import { MergedParts } from "./MergedParts.ts";
import { checkInstruction, type Places } from "./replica/checkInstruction.ts";
import { classifySnapshot } from "./replica/classifySnapshot.ts";
import { isRepair } from "./replica/repairs.ts";

/** Edits of this page that its server has yet to store. */
export interface OwnEdits {
  /** Each event begins with the instruction that names it. */
  readonly edits: TreeInstruction[];
  /** Each at the place of the edit that it undoes. */
  readonly rollbacks: TreeInstruction[];
  /** The events that they are in the page's history. */
  readonly events: string[];
  /** How many of the edits belong to these. The others are no event yet. */
  named: number;
}

/** Stands for the document before its first event. */
const FIRST = "0";

/** The document as the page has it. */
const shown: Places = {
  typeOf: (id) => modelNodeRegistry.get(id)?._typeName,
  parentOf: (id) => modelNodeRegistry.get(id)?.parent?._id,
  isThere: (id) => modelNodeRegistry.get(id)?.hasRoot ?? false,
};

/**
 * Keeps a document of which the server stores commands, each made for the document that the ones before it have left.
 * The page has them as events beside its own ones, which tells what its own edits have become, and what undoing one of
 * them means now.
 */
export class SharedCommandManager extends EventCommandManager {
  override readonly isEGWalkerCommandManager: boolean = false;
  /** The latest events that the document at the server has. */
  #stored: readonly string[] = [];
  /** The last of them. */
  #last = FIRST;
  /** The last one that the document had when the history began. */
  #first = FIRST;
  /** What the document at the server had after each event, by its latest ones. */
  readonly #versions = new Map<string, readonly string[]>([[FIRST, []]]);
  /**
   * Of one's own events that the server has yet to store: the last that it had stored when they were made, and those
   * that they follow.
   */
  readonly #unstored = new Map<string, readonly [after: string, own: readonly string[]]>();

  protected override reset(): void {
    super.reset();
    this.#stored = [];
    this.#last = this.#first = FIRST;
    this.#versions.clear();
    this.#versions.set(FIRST, []);
    this.#unstored.clear();
  }

  /** The instruction that names an event for others, before its edits. */
  nameOf(id: string, edits: readonly TreeInstruction[]): Step {
    // What the user does are the edits themselves, unless he knows less than his page. Else this has been done in the
    // history, and the document has followed.
    return this.#nameOf(id, isRepair(id) || !this.#knowsStored(id) ? edits : undefined);
  }

  #knowsStored(id: string): boolean {
    return this.#stored.every((other) => this.core.events.isKnownTo(other, id));
  }

  /** It also says what the author did, if the edits are something else. */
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

  /** Others may know an event by another name, where it comes from before the history began anew. */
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
   * Applies what others have done to the document that the server has, which lacks one's own latest edits. Returns
   * these edits as they have to be sent now. Nothing where the others' don't fit, and nothing has changed.
   */
  receive(foreign: readonly TreeInstruction[], own: readonly OwnEdits[]): readonly OwnEdits[] | undefined {
    const received = this.#receive(foreign, own);
    return received?.slice(1);
  }

  /** Applies what a closed page has left below one's own edits. Returns both, as they have to be sent. */
  restore(edits: readonly TreeInstruction[], own: readonly OwnEdits[]): readonly OwnEdits[] | undefined {
    return this.#receive(edits, own, false);
  }

  @action #receive(
    foreign: readonly TreeInstruction[],
    own: readonly OwnEdits[],
    isStored = true,
    hasBegunAnew = false,
  ): readonly OwnEdits[] | undefined {
    this.finishEvent();
    const { events, replica } = this.core;
    this.beforeOthers.fire();
    const followPlaces = keepPlaces(replica);
    const restorePlaces = keepAsTheyAre();
    const last = this.#last;
    const parts = new MergedParts();
    const handle = (instruction: TreeInstruction) => {
      this.handle(instruction);
      parts.count();
    };
    // If the history has begun anew while a page's edits were restored, it lacks those that came first.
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
        const sound = this.#handleSound(step, edits, handle);
        // Now, as the next step may change what the replica has yet to get from the model.
        const id = fits ? this.#takeStrictly(step, sound, later, isStored) : undefined;
        fits = id !== undefined;
        parts.end({ bundle: 0, id, step });
      }
      if (fits) this.#putBack(own, handle, parts);
      else if (hasBegunAnew) this.#takeWithoutHistory(own, handle, parts, isStored);
      else this.following(() => this.revert());
    });
    if (!done) return undefined;
    if (!fits && !hasBegunAnew) {
      this.#last = last;
      const known = this.#beginBelow(own);
      restorePlaces();
      return this.#receive(foreign, known, isStored, true);
    }
    // A history that is forgotten knows no places. They have moved with the edits.
    if (fits) followPlaces();
    this.emitter.emit("afterModelChange", { origin: "remote", ...done });
    const edits = done.command.bundle.filter(isTreeInstruction);
    const rollbacks = done.rollback.bundle.filter(isTreeInstruction).reverse();
    return [undefined, ...own].map((_, bundle) => {
      const all: OwnEdits = { edits: [], rollbacks: [], events: parts.eventsOf(bundle), named: 0 };
      for (const { id, step, from, to } of parts.of(bundle)) {
        const part = edits.slice(from, to);
        // What a closed page has left may be no event yet.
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
   * Takes into the history what others have done. Returns its event, or nothing where it doesn't fit, and the history
   * is forgotten.
   */
  #takeStrictly(
    step: Step,
    edits: readonly TreeInstruction[],
    later: readonly string[],
    isStored: boolean,
  ): string | undefined {
    const { core } = this;
    core.isStrict = true;
    try {
      const id = this.#take(step, edits, later);
      if (isStored) this.confirm([id], step[1]);
      const adopted = this.#adopt();
      if (adopted && isStored) this.#store(adopted);
      return id;
    } catch (error) {
      logger.error("What others have done doesn't fit the history, which begins anew", "command", { error });
      // It may have gone astray, and what follows would never come to an end in it.
      this.forgetCore();
      return undefined;
    } finally {
      core.isStrict = false;
    }
  }

  /** Does one's own events again, behind those of others. */
  #putBack(own: readonly OwnEdits[], handle: (instruction: TreeInstruction) => void, parts: MergedParts): void {
    const { events, replica } = this.core;
    for (const [index, { edits, rollbacks, events: ids }] of own.entries()) {
      // The others' edits have just brought these.
      const isBrought = !edits.length && rollbacks.length > 0;
      for (const id of isBrought ? [] : ids) {
        events.putBack([id]);
        this.following(() => replica.updateModel(handle));
        parts.end({ bundle: index + 1, id });
      }
    }
  }

  /**
   * Not even a new history can take what others have done below one's own edits. Another one begins behind that, with
   * these.
   */
  #takeWithoutHistory(
    own: readonly OwnEdits[],
    handle: (instruction: TreeInstruction) => void,
    parts: MergedParts,
    isStored: boolean,
  ): void {
    parts.forgetEvents();
    const names = parts.of(0).flatMap(({ step }) => step?.[1] ?? []);
    const others = names.filter((name) => isEventIdBeside(name, this.core.events.currentFrontier));
    if (isStored) this.#last = others.at(-1) ?? this.#last;
    const edits = own.map((bundle) => bundle.edits);
    this.#beginAnew(others, edits, handle, (bundle, id) => parts.end({ bundle: bundle + 1, id }));
  }

  /**
   * Applies what others have done, without what no page could show. All pages leave out the same, so that they stay
   * equal. Returns the instructions that it has applied.
   */
  #handleSound(
    [, , , , undoOf]: Step,
    edits: readonly TreeInstruction[],
    handle: (instruction: TreeInstruction) => void,
  ): readonly TreeInstruction[] {
    const sound: TreeInstruction[] = [];
    const apply = (edit: TreeInstruction) => {
      try {
        handle(edit);
      } catch (error) {
        // It tells a page that its document has gone astray. One that has just come from the server could never be
        // opened again.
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
      // The last paragraph, row or section stays when it is deleted, so it may come back to where it is.
      if (edit[0] === TreeOp.Insert && modelNodeRegistry.get(String(edit[2]._id))?.hasRoot) {
        logger.info("A node that another user inserts is there already", "command", {
          additional: { id: edit[2]._id },
        });
        continue;
      }
      const node = edit[0] === TreeOp.Delete ? modelNodeRegistry.get(edit[1]) : undefined;
      // A text that has lost its only paragraph by an undo gets another one, as it does at whoever has done that.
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

  /**
   * Lets the history begin with the document as the server has it, below one's own edits. Returns these with their new
   * events.
   */
  #beginBelow(own: readonly OwnEdits[]): readonly OwnEdits[] {
    const undone: TreeInstruction[][] = [];
    this.following(() => {
      for (const { edits, rollbacks } of own.toReversed()) {
        const again = rollbacks.toReversed().map((rollback) => this.applyToTree(rollback));
        undone.unshift(again.reverse().map((edit, index) => edits[index] ?? edit));
      }
    });
    const ids: string[][] = own.map(() => []);
    this.#beginAnew(
      [],
      undone,
      (edit) => this.applyToTree(edit),
      (bundle, id) => ids[bundle]!.push(id),
    );
    return own.map((edits, index) => ({ ...edits, events: ids[index]! }));
  }

  /**
   * Forgets all events, with those of others that the document has just got, and makes new ones of one's own bundles,
   * as far as these fit.
   */
  #beginAnew(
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

  /** Makes an event of what others have done, which the model shows already. */
  #take([, name, after, own, undoOf, ops]: Step, edits: readonly TreeInstruction[], later: readonly string[]): string {
    const { events, replica } = this.core;
    const id = isEventIdBeside(name, events.currentFrontier) ? name : undefined;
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
    // Those of closed pages follow each other.
    const below = [...this.#unstored.keys()].filter((other) => events.get(other) && !later.includes(other));
    const frontier = [...new Set([...this.#stored, ...below])];
    // One that had come before the history began anew may not follow what has come since.
    const isNamed = isPossibleEventId(name, frontier);
    const event = events.createEvent({ frontier, ops: edits, undoable: false, ...(isNamed && { id: name }) });
    assert(events.add(event), "The replica has refused what others have done");
    return event.id;
  }

  /**
   * The replica says the same as the model from here on. What it makes of others' edits can be something else than what
   * they are.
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

/** What it returns puts the selection, and the places that the page keeps, back to where they are now. */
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

/** Cuts instructions into what each event has come to. Those of older pages don't name any. */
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
