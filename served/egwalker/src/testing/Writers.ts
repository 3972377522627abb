/*
 * Simulates several users of one document and keeps what is needed to compare their results. Each
 * step picks a writer and turns its numbers into an event for that writer's current content. The
 * events are collected in one list, from which the others receive them later, out of order or all
 * at once. When all writers meet, the first one's state becomes the common starting point for new
 * writers and for compaction. The letters typed are all different, so a tracker can tell which
 * were lost or doubled.
 */
import type { VError } from "@zorvy/utils";
import type { EditEvent } from "../events/EditEvent.ts";
import { EventIds } from "../events/eventIds.ts";
import type { ApplyError } from "../executor/ApplyError.ts";
import { EventManager } from "../manager/EventManager.ts";
import type { NewNode } from "../nodes/NodeStore.ts";
import type { ReplicaNode } from "../nodes/ReplicaNode.ts";
import type { CollectionType } from "../sequences/createSequence.ts";
import { LetterTracker } from "./LetterTracker.ts";
import { SmallDocument } from "./SmallDocument.ts";
import { metaOf, type NodeSnapshot } from "./SmallNode.ts";
import { type DocumentOp, SmallReplica } from "./SmallReplica.ts";

/** The next step of a writer. The numbers select among the possible positions. */
export interface Step {
  readonly kind: StepKind;
  readonly writer: number;
  readonly at: number;
  readonly index: number;
  readonly length: number;
}

export enum StepKind {
  Type,
  Delete,
  Enter,
  Format,
  Join,
  JoinTexts,
  InsertParagraph,
  InsertNode,
  DeleteNode,
  Move,
  Fail,
  Undo,
  Redo,
  Receive,
  Meet,
  Compact,
  Load,
  Replace,
  WriteOverEnd,
}

/**
 * Both ids are constants: the root is the same for each writer, and the other one is addressed
 * only by events that are meant to fail.
 */
const ROOT = "qix:root";
const NOWHERE = "qix:nowhere";

/** One of several users who edit the same document. */
class Writer {
  readonly document: SmallDocument;
  readonly replica: SmallReplica;
  readonly events: EventManager<DocumentOp>;
  readonly errors: unknown[] = [];
  readonly undoable: string[] = [];
  readonly redoable: string[] = [];

  /**
   * The snapshot already includes the events up to the frontier, so the manager is told about it
   * before it gets any later ones.
   */
  constructor(name: string, collectionType: CollectionType, snapshot: NodeSnapshot, frontier: readonly string[]) {
    this.document = new SmallDocument(snapshot);
    this.replica = new SmallReplica(this.document, collectionType);
    const onError = (error: ApplyError) => {
      // The failure that `#fail` provokes is expected and not recorded. Anything else is.
      if ((error.cause as VError | undefined)?.additional?.id !== NOWHERE) this.errors.push(error);
    };
    this.events = new EventManager({ replica: this.replica, onError, ids: new EventIds(name) });
    this.compact(frontier);
  }

  get paragraphs(): ReplicaNode[] {
    return [...this.replica.tree.getNode(ROOT)!.children()];
  }

  get content(): ReplicaNode[] {
    return this.paragraphs.flatMap((paragraph) => [...paragraph.children()]);
  }

  get texts(): ReplicaNode[] {
    return this.content.filter(({ isText }) => isText);
  }

  get text(): string {
    return this.texts.map(({ id }) => this.replica.tree.textOf(id)).join("");
  }

  compact(frontier: readonly string[]): void {
    if (frontier.length) this.events.setCriticalFrontier(frontier);
  }

  write(event: EditEvent<DocumentOp>): void {
    this.document.carryOut(this.events.merge([event]));
  }

  /** Copies the events through JSON, as if they were sent. */
  receive(events: readonly EditEvent[]): void {
    this.document.carryOut(this.events.receive(JSON.parse(JSON.stringify(events))));
  }
}

/**
 * Lets several users edit one document, and collects the result of each. Throws if an author sees an impossible state.
 */
export class Writers {
  readonly writers: Writer[];
  readonly events: EditEvent<DocumentOp>[] = [];
  /**
   * The state at the last meeting. The first `count` entries of `events` are part of the document,
   * so only those after them have to be delivered.
   */
  #meeting: { document: NodeSnapshot; frontier: readonly string[]; count: number };
  #ids = 0;
  #typed = 0;
  #names = 0;
  readonly #letters = new LetterTracker();
  /** By the id of an undo or redo, the event that it finally undoes or redoes. */
  readonly #originals = new Map<string, string>();

  constructor(
    count: number,
    private readonly type: CollectionType,
  ) {
    const paragraphs = ["ab", "cd", "ef"].map((text): NodeSnapshot => {
      const [paragraph, node] = [this.#id(), this.#id()];
      this.#letters.noteFirst(text);
      return { _tp: "PN", _id: paragraph, _c: [{ _tp: "TN", _id: node, _txt: text }] };
    });
    this.#meeting = { document: { _tp: "DN", _id: ROOT, _c: paragraphs }, frontier: [], count: 0 };
    this.writers = Array.from({ length: count }, () => this.#newWriter());
  }

  /**
   * Ends with a meeting, since the writers can only be compared once each has received all the
   * events.
   */
  play(steps: readonly Step[]): void {
    for (const step of steps) this.take(step);
    this.#meet();
  }

  /** The content of each writer's replica and document. All of them must be equal. */
  get documents(): string[] {
    return this.writers.flatMap(({ replica, document }) => [replica.snap(), document.root.snap()].map(outlineOf));
  }

  /** The letters that occur twice, are missing or have wrongly returned. */
  get wrongLetters(): string {
    return this.#letters.wrongOf(this.writers[0]!.text);
  }

  get errors(): unknown[] {
    return this.writers.flatMap(({ errors }) => errors);
  }

  take(step: Step): void {
    const writer = this.writers[step.writer % this.writers.length]!;
    if (step.kind === StepKind.Receive) this.#deliver(writer, step);
    else if (step.kind === StepKind.Meet) this.#meet();
    else if (step.kind === StepKind.Compact) writer.compact(this.#meeting.frontier);
    else if (step.kind === StepKind.Load) this.writers[step.writer % this.writers.length] = this.#newWriter();
    else if (step.kind === StepKind.Fail) this.#fail(writer, step);
    else if (step.kind === StepKind.Undo) this.#takeBack(writer, writer.undoable, writer.redoable);
    else if (step.kind === StepKind.Redo) this.#takeBack(writer, writer.redoable, writer.undoable);
    else this.#change(writer, this.#opsOf(writer, step) ?? []);
  }

  #change(writer: Writer, ops: DocumentOp[]): void {
    if (!ops.length) return;
    const event = writer.events.createEvent({ ops });
    const before = writer.text;
    writer.write(event);
    if (writer.errors.length) throw new Error(`refused: ${JSON.stringify(ops)}`, { cause: writer.errors[0] });
    // The event is shared only after its author has accepted it, so a refused one ends the run
    // with its operations in the message.
    this.events.push(event);
    writer.undoable.push(event.id);
    // A new edit ends the chance to redo, as in an ordinary editor.
    writer.redoable.length = 0;
    this.#letters.note(event.id, before, writer.text);
  }

  /** Sends an event that ends with an invalid operation. It must not have any effect. */
  #fail(writer: Writer, step: Step): void {
    const kinds = [StepKind.Type, StepKind.Enter, StepKind.Join, StepKind.Move, StepKind.DeleteNode];
    const ops = this.#opsOf(writer, { ...step, kind: kinds[step.length % kinds.length]! }) ?? [];
    const event = writer.events.createEvent({ ops: [...ops, ["deleteText", NOWHERE, 0, 1]] });
    const before = outlineOf(writer.replica.snap());
    writer.write(event);
    if (outlineOf(writer.replica.snap()) !== before) throw new Error(`Half an event is left: ${JSON.stringify(ops)}`);
    // The failed event is shared like the others, so that each writer has to reject it. It isn't
    // undoable, and its letters aren't tracked.
    this.events.push(event);
  }

  /**
   * Returns `undefined` if the content offers nothing to work on, and `take` then skips the step.
   */
  #opsOf(writer: Writer, { kind, at, index, length }: Step): DocumentOp[] | undefined {
    // Wraps the number around the choices, so 5 selects the third of three. An empty list is read
    // at index 0 and gives `undefined`, as a remainder by 0 would not be an index.
    const pick = <T>(choices: readonly T[], by = at): T | undefined => choices[by % (choices.length || 1)];
    const { paragraphs, content, texts } = writer;
    const { tree } = writer.replica;
    const text = pick(texts);
    const value = text && tree.textOf(text.id);
    // The end of the text is a possible offset too: for "ab", an index of 5 gives 5 % 3 = 2.
    const offset = value === undefined ? 0 : index % (value.length + 1);
    switch (kind) {
      case StepKind.Type:
        return text && [["insertText", text.id, offset, this.#type(length + 1)]];
      case StepKind.Delete:
        return value ? [["deleteText", text.id, offset, Math.min(length, value.length - offset)]] : undefined;
      case StepKind.Enter: {
        if (!text) return undefined;
        const [half, paragraph] = [this.#id(), this.#id()];
        // At the start of a text, an odd length moves the whole text to the new paragraph without
        // cutting it. Otherwise a cut at 0 is tried as well.
        if (!offset && length % 2) return [["split", text.id, paragraph]];
        return [
          ["splitText", text.id, offset, half],
          ["split", half, paragraph],
        ];
      }
      case StepKind.Format: {
        if (!text) return [["update", pick(paragraphs)?.id ?? ROOT, ["jc"], length]];
        const [from, to] = [offset, Math.min(value!.length, offset + length)];
        const [first, second] = [this.#id(), this.#id()];
        // The second offset counts from the start of the first cut. To format 2 letters of "abcd"
        // from 1, the text is cut at 1 and "bcd" at 3 - 1 = 2, so "bc" gets the property. The id
        // counter serves as a value that differs each time.
        return [
          ["splitText", text.id, from, first],
          ["splitText", first, to - from, second],
          ["update", first, ["bold"], this.#ids],
        ];
      }
      case StepKind.Join: {
        // The last paragraph is left out because it has no next one to join.
        const paragraph = pick(paragraphs.slice(0, -1));
        return paragraph && [["union", paragraph.id, paragraph.nextSibling!.id]];
      }
      case StepKind.JoinTexts: {
        const first = pick(texts.filter((one) => one.nextSibling?.isText));
        return first && [["union", first.id, first.nextSibling!.id]];
      }
      case StepKind.InsertParagraph:
        return [
          [
            "insert",
            pick([`qix:h/${ROOT.slice(4)}`, ...paragraphs.map(({ id }) => id)])!,
            this.#paragraph(this.#type(1)),
          ],
        ];
      case StepKind.InsertNode: {
        const heads = paragraphs.map(({ id }) => tree.registry.identifier.head(id));
        const place = pick([...heads, ...content.map(({ id }) => id)]);
        const node = length % 2 ? this.#text(this.#type(2)) : { id: this.#id(), meta: metaOf("IN") };
        return place ? [["insert", place, node]] : undefined;
      }
      case StepKind.DeleteNode: {
        const node = pick([...paragraphs, ...content]);
        return node && [["delete", node.id]];
      }
      case StepKind.Replace: {
        if (!text) return undefined;
        // The place is found before the deletion, and it names the sibling before the text, or the
        // head of its parent, because the text itself will be gone.
        const place = text.previousSibling?.id ?? tree.registry.identifier.head(text.parent!.id);
        return [
          ["delete", text.id],
          ["insert", place, this.#text(this.#type(2))],
        ];
      }
      // Writes across the border of two paragraphs and then joins them. With "ab" before the
      // border and index 4, `from` is 2 - 1 = 1: "b" and the first letter of the next text are
      // deleted, a new letter is inserted at 1, and the paragraphs are joined before their texts.
      case StepKind.WriteOverEnd: {
        const paragraph = pick(paragraphs.slice(0, -1));
        const next = paragraph?.nextSibling;
        const [first, second] = [[...(paragraph?.children() ?? [])].at(-1), next?.children().next().value];
        if (!first?.isText || !second?.isText) return undefined;
        const end = tree.textOf(first.id).length;
        const from = Math.max(0, end - (index % 3));
        return [
          ["deleteText", first.id, from, end - from],
          ["deleteText", second.id, 0, Number(index > 3)],
          ["insertText", first.id, from, this.#type(1)],
          ["union", paragraph!.id, next!.id],
          ["union", first.id, second.id],
        ];
      }
      case StepKind.Move: {
        // Paragraphs are only placed after paragraphs, and content only after content, so a move
        // keeps each node at its level.
        const [places, moved] = length % 2 ? [paragraphs, paragraphs] : [content, content];
        const [node, place] = [pick(moved), pick(places, index)];
        return node && place && node !== place ? [["move", node.id, place.id]] : undefined;
      }
      default:
        return undefined;
    }
  }

  /**
   * A redo is the undo of an undo, so both directions use this method with the lists swapped.
   */
  #takeBack(writer: Writer, from: string[], to: string[]): void {
    const undoOf = from.pop();
    if (!undoOf) return;
    const event = writer.events.createEvent({ undoOf });
    writer.write(event);
    this.events.push(event);
    // Follows the chain back to the first event. If u undoes e and r undoes u, both map to e, and
    // the letters of e are toggled each time.
    const original = this.#originals.get(undoOf) ?? undoOf;
    this.#originals.set(event.id, original);
    this.#letters.toggle(original);
    to.push(event.id);
  }

  /** Delivers some of the missing events to a writer, in any order, and some of them twice. */
  #deliver(writer: Writer, { at, index, length }: Step): void {
    const events = this.events.slice(this.#meeting.count);
    // With five events and `at` 1, `index` 2 and `length` 1, place 2 is chosen by the remainder
    // and places 0 and 1 by the index. The odd `at` reverses them, so 2, 1, 0, 2, 1 are sent.
    const chosen = events.filter((_, place) => (place * 7 + at) % (length + 2) === 0 || place < index);
    if (at % 2) chosen.reverse();
    writer.receive([...chosen, ...chosen.slice(0, 2)]);
  }

  #meet(): void {
    const events = this.events.slice(this.#meeting.count);
    for (const writer of this.writers) {
      writer.receive(events);
      // Later events must not undo one from before the meeting, because new writers only get the
      // events after it.
      writer.undoable.length = writer.redoable.length = 0;
    }
    const [first] = this.writers;
    this.#meeting = {
      document: first!.replica.snap(),
      frontier: first!.events.currentFrontier,
      count: this.events.length,
    };
  }

  #newWriter(): Writer {
    const { document, frontier, count } = this.#meeting;
    // The number isn't reused when a writer is replaced, so no two managers create event ids under
    // the same name.
    const writer = new Writer(`w${this.#names++}`, this.type, document, frontier);
    writer.receive(this.events.slice(count));
    return writer;
  }

  #id(): string {
    return `qix:${(this.#ids++).toString(36).padStart(3, "0")}`;
  }

  #type(length: number): string {
    // The counter is shared by all writers, so no letter is typed twice.
    return Array.from({ length }, () => String.fromCharCode(0x4e00 + this.#typed++)).join("");
  }

  #text(text: string): NewNode {
    return { id: this.#id(), meta: { ...metaOf("TN"), text } };
  }

  #paragraph(text: string): NewNode {
    return { id: this.#id(), meta: metaOf("PN"), children: [this.#text(text)] };
  }
}

/** Returns a node with all its content in one line. */
function outlineOf({ _tp, _id, _txt = "", _c = [], _p, _h, _t }: NodeSnapshot): string {
  const properties = [_p, _h, _t].map((values) => (values ? JSON.stringify(values) : "")).join("");
  const content = _tp === "TN" ? `"${_txt}"` : _tp === "IN" ? "*" : `(${_c.map(outlineOf).join(" ")})`;
  return `${_id.slice(4)}${properties}${content}`;
}
