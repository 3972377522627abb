import { SharedCommandManager, type UnstoredEdits } from "@zorvy/document-crdt";
import {
  collectInsertedText,
  commandManager,
  isTreeInstruction,
  type Step,
  type TreeInstruction,
  TreeOp,
} from "@zorvy/document-editor/editing";
import { appStore, DeadlockReason } from "@zorvy/editor-shared";
import { type IncomingEdit, NumberedExchange, type OfflineQueue, type Transmission } from "@zorvy/session-client";
import { VError } from "@zorvy/utils";
import { isInstruction } from "./isInstruction.ts";

/**
 * The maximum length of text in one merged instruction. The last instruction is stored again with each keystroke, so it
 * must stay short.
 */
const MAX_MERGED_LENGTH = 100;

/** Separates edits that don't belong to an event yet from the event before them. */
const UNNAMED: Step = [TreeOp.Empty];

type Bundles = readonly (readonly unknown[])[];

/** Exchanges the commands of a text document, whose history groups them into events. */
export class CommandExchange extends NumberedExchange<UnstoredEdits> {
  readonly #manager = commandManager.as(SharedCommandManager);

  /** `onChange` is called whenever there are more edits to send. */
  constructor(onChange: () => void) {
    super();
    this.runInDestroyScope(() => {
      this.#manager.emitter.subscribe("afterModelChange", ({ origin, command, rollback }) => {
        if (origin === "remote") return;
        const edits = command.bundle.filter(isTreeInstruction);
        const rollbacks = rollback.bundle.filter(isTreeInstruction).reverse();
        // Copied, because the history and the document still use the originals.
        this.add(structuredClone({ edits, rollbacks, events: [], named: 0 }));
        onChange();
      });
      this.#manager.onEvent(({ id }) => {
        // An event without edits is sent as well: another user had already made the same edit, and may undo it.
        const last = this.own.at(-1);
        if (last?.named === last?.edits.length) this.add({ edits: [], rollbacks: [], events: [], named: 0 });
        this.#name(this.own.at(-1)!, id);
        onChange();
      });
      this.#manager.onReverted(() => {
        for (const { edits, rollbacks, named } of this.own.slice(-1)) edits.length = rollbacks.length = named;
        this.dropEmpty();
      });
    });
  }

  /** Inserts the event's id before its edits. */
  #name(own: UnstoredEdits, id: string): void {
    const { edits, rollbacks, events, named } = own;
    events.push(id);
    edits.splice(named, 0, this.#manager.nameOf(id, edits.slice(named)));
    rollbacks.splice(named, 0, [TreeOp.Empty]);
    own.named = edits.length;
  }

  /** Marks edits that don't belong to an event yet, to keep them separate from the event before them. */
  override captureQueue(): OfflineQueue {
    return super.captureQueue().map(([transmissionId, edits], index) => {
      const { named } = this.own[index]!;
      return [transmissionId, named && named < edits.length ? edits.toSpliced(named, 0, UNNAMED) : edits];
    });
  }

  override takeTransmission(): Transmission | undefined {
    // Later edits start a new event.
    if (!this.isTaken) this.#manager.finishEvent();
    return super.takeTransmission();
  }

  /** Rejects bundles with events, which are sent for documents with an event history. */
  override isValidBundle({ bundle }: IncomingEdit): boolean {
    return bundle.every(isInstruction);
  }

  textOf(queue: OfflineQueue): string {
    return collectInsertedText(queue.flatMap(([, edits]) => edits as TreeInstruction[]));
  }

  override receiveBundles(edits: readonly IncomingEdit[], onApplied: () => void): void {
    super.receiveBundles(edits, onApplied);
    this.#manager.repairDocument();
  }

  protected override settle({ events }: UnstoredEdits): void {
    this.#manager.confirm(events);
  }

  protected override rebase(foreign: Bundles, own: readonly UnstoredEdits[]): readonly UnstoredEdits[] {
    // Bundles from older versions of the web page don't name their events, so each bundle counts as an event.
    const edits = (foreign as readonly TreeInstruction[][]).flatMap((bundle) => [[TreeOp.Empty] as const, ...bundle]);
    return structuredClone(assertFits(this.#manager.receive(edits, own)));
  }

  protected override restoreBelow(restored: Bundles, own: readonly UnstoredEdits[]): readonly UnstoredEdits[] {
    let above = own;
    const below = restored.map((edits) => {
      const [made, ...others] = structuredClone(assertFits(this.#manager.restore(edits as TreeInstruction[], above)));
      above = others;
      return made!;
    });
    return [...below, ...above];
  }

  protected override join(first: UnstoredEdits, { edits, rollbacks, events }: UnstoredEdits): UnstoredEdits {
    for (const [index, edit] of edits.entries()) append(first, edit, rollbacks[index]!);
    first.events.push(...events);
    return first;
  }
}

/** Merges characters that were typed in a row into one instruction, because there can be very many while offline. */
function append({ edits, rollbacks, named }: UnstoredEdits, edit: TreeInstruction, rollback: TreeInstruction): void {
  const last = edits.length > named ? edits.at(-1) : undefined;
  if (edit[0] === TreeOp.InsertText && last?.[0] === TreeOp.InsertText && last[1] === edit[1]) {
    const [op, node, offset, typed] = last;
    if (edit[2] === offset + typed.length && typed.length < MAX_MERGED_LENGTH) {
      const text = typed + edit[3];
      edits.splice(-1, 1, [op, node, offset, text]);
      rollbacks.splice(-1, 1, [TreeOp.DeleteText, node, offset, text.length]);
      return;
    }
  }
  edits.push(edit);
  rollbacks.push(rollback);
}

function assertFits(edits: readonly UnstoredEdits[] | undefined): readonly UnstoredEdits[] {
  if (edits) return edits;
  // Retrying would fail as well.
  appStore.enterDeadlocked(DeadlockReason.INCONSISTENCY);
  throw new VError("A bundle of another user doesn't fit the document");
}
