/*
 * Replays edits that are given as indexes into one whole text, by turning each patch into
 * operations on paragraph and text nodes. Without paragraphs, everything stays in a single text
 * node. With them, a list of line lengths maps an index to a node, and it is updated along with
 * the operations, so that each patch counts from the result of the one before. Own edits go to the
 * replica through the manager, and received events also update the shown document.
 */
import type { EditEvent } from "../events/EditEvent.ts";
import { EventIds } from "../events/eventIds.ts";
import { EventManager } from "../manager/EventManager.ts";
import type { CollectionType } from "../sequences/createSequence.ts";
import { SmallDocument } from "./SmallDocument.ts";
import { type DocumentOp, SmallReplica } from "./SmallReplica.ts";

/** The number of letters to delete at an index of the whole text, and the text to insert there. */
export type TextPatch = readonly [index: number, deleted: number, inserted: string];

export interface TraceAuthorOptions {
  readonly name: string;
  readonly collectionType?: CollectionType | undefined;
  /** Whether a line feed starts a new paragraph. Otherwise, it is an ordinary character. */
  readonly hasParagraphs?: boolean;
}

interface Line {
  readonly paragraph: string;
  readonly text: string;
  length: number;
}

/** An author with a replica, who edits a text by indexes in the whole text. */
export class TraceAuthor {
  readonly manager: EventManager<DocumentOp>;
  readonly #document = new SmallDocument({
    _tp: "DN",
    _id: "qix:document",
    _c: [{ _tp: "PN", _id: "qix:p0", _c: [{ _tp: "TN", _id: "qix:t0" }] }],
  });
  readonly #replica: SmallReplica;
  readonly #hasParagraphs: boolean;
  /** Only updated by the edits of this author. */
  readonly #lines: Line[] = [{ paragraph: "qix:p0", text: "qix:t0", length: 0 }];
  #paragraphs = 1;

  constructor({ name, collectionType, hasParagraphs = false }: TraceAuthorOptions) {
    this.#replica = new SmallReplica(this.#document, collectionType);
    this.#hasParagraphs = hasParagraphs;
    const onError = (error: Error) => {
      throw error;
    };
    this.manager = new EventManager({ replica: this.#replica, ids: new EventIds(name), onError });
  }

  /** The text of the replica. */
  get text(): string {
    const { tree } = this.#replica;
    const paragraphs = [...tree.getNode("qix:document")!.children()];
    return paragraphs.map((node) => [...node.children()].map(({ id }) => tree.textOf(id)).join("")).join("\n");
  }

  /**
   * The text of the document that follows the replica. Only includes the author's own edits after events were received.
   */
  get shownText(): string {
    const paragraphs = this.#document.root.children;
    return paragraphs.map(({ children }) => children.map(({ text }) => text).join("")).join("\n");
  }

  /**
   * With paragraphs, the operations are worked out from `#lines` alone, so the indexes must fit
   * the text that this author's own edits have produced.
   */
  write(patches: readonly TextPatch[]): EditEvent<DocumentOp> {
    const ops = patches.flatMap((patch) => (this.#hasParagraphs ? this.#inParagraphs(patch) : inOneText(patch)));
    const event = this.manager.createEvent({ ops });
    this.manager.add(event);
    return event;
  }

  receive(events: readonly EditEvent[]): void {
    this.#document.carryOut(this.manager.receive(events));
  }

  /**
   * The index must lie within the text, and the deletion must not reach past its end, or a line is
   * looked up that doesn't exist.
   */
  #inParagraphs([index, deleted, inserted]: TextPatch): DocumentOp[] {
    const ops: DocumentOp[] = [];
    let place = 0;
    let offset = index;
    // A line feed counts as one letter. With the lines "ab" and "cd", index 4 becomes 4 - 3 = 1 in
    // the second line, while index 2 stays at the end of the first.
    while (offset > this.#lines[place]!.length) offset -= this.#lines[place++]!.length + 1;
    const line = this.#lines[place]!;
    // The offset stays the same, since the rest of the text moves up to it. Deleting 3 letters at
    // index 1 of "ab" and "cd" removes "b", joins the lines for the line feed, and then removes
    // "c" at offset 1, which leaves "ad".
    for (let left = deleted; left > 0; ) {
      const length = Math.min(left, line.length - offset);
      if (length) ops.push(["deleteText", line.text, offset, length]);
      line.length -= length;
      left -= length;
      if (!left) break;
      const [next] = this.#lines.splice(place + 1, 1);
      // The paragraphs are joined first, so that the two texts are siblings when they are joined
      // in turn.
      ops.push(["union", line.paragraph], ["union", line.text]);
      line.length += next!.length;
      left--;
    }
    for (const [number, letters] of inserted.split("\n").entries()) {
      // Every part but the first follows a line feed, so the line is split at the offset before
      // the part is inserted. Inserting "x\ny" at 1 into "ab" gives "ax" and "yb".
      if (number) {
        const before = this.#lines[place]!;
        const id = this.#paragraphs++;
        const next = { paragraph: `qix:p${id}`, text: `qix:t${id}`, length: before.length - offset };
        ops.push(["splitText", before.text, offset, next.text], ["split", next.text, next.paragraph]);
        before.length = offset;
        this.#lines.splice(++place, 0, next);
        offset = 0;
      }
      const current = this.#lines[place]!;
      if (letters) ops.push(["insertText", current.text, offset, letters]);
      current.length += letters.length;
      offset += letters.length;
    }
    return ops;
  }
}

function inOneText([index, deleted, inserted]: TextPatch): DocumentOp[] {
  const ops: DocumentOp[] = [];
  // The deletion goes first, so that the new text takes the place of the old at the same index.
  if (deleted) ops.push(["deleteText", "qix:t0", index, deleted]);
  if (inserted) ops.push(["insertText", "qix:t0", index, inserted]);
  return ops;
}
