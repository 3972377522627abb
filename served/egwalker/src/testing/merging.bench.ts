/*
 * Measures how long merging and joining take on generated documents. Two authors write the same
 * kinds of edits in separate copies of one book, and one copy then receives the other's events in
 * slices that are timed individually. A second scenario cuts a single text into many pieces
 * beforehand, so that only joining them is left to run. Edits pass through an event manager as
 * lists of operations.
 */
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import type { EditEvent } from "../events/EditEvent.ts";
import { EventIds } from "../events/eventIds.ts";
import { EventManager } from "../manager/EventManager.ts";
import { SmallDocument } from "./SmallDocument.ts";
import type { NodeSnapshot } from "./SmallNode.ts";
import { type DocumentOp, SmallReplica } from "./SmallReplica.ts";

const PARAGRAPHS = 3000;
const EVENTS = 1000;
const WORDS = 400;

/** About 260 pages. */
const book: NodeSnapshot = {
  _tp: "DN",
  _id: "qix:book",
  _c: Array.from({ length: PARAGRAPHS }, (_, index) => ({
    _tp: "PN",
    _id: `qix:p${index}`,
    _c: [{ _tp: "TN", _id: `qix:t${index}`, _txt: "Стороны договорились о нижеследующем. ".repeat(8) }],
  })),
};

function openBook(name: string, content = book) {
  const document = new SmallDocument(content);
  // An error that the manager reports ends the run, so a failed merge can't pass for a fast one.
  const onError = (error: Error) => {
    throw error;
  };
  const replica = new SmallReplica(document);
  return { document, manager: new EventManager({ replica, ids: new EventIds(name), onError }) };
}

/**
 * Types words letter by letter. After each word, the author continues in another paragraph, and sometimes formats,
 * splits or deletes text.
 */
function write(manager: EventManager<DocumentOp>, name: string): EditEvent[] {
  return Array.from({ length: EVENTS }, (_, index) => {
    const word = Math.floor(index / 10);
    // Each word goes to a different paragraph: word 1 to 37, word 82 to 3034 % 3000 = 34. Both
    // authors follow the same sequence, so their edits meet in the same texts.
    const paragraph = (word * 37) % PARAGRAPHS;
    const text = `qix:t${paragraph}`;
    const ops: DocumentOp[] = [["insertText", text, 20 + (index % 10), "a"]];
    // The value is the author's name, so the two authors set the same property to different
    // values.
    if (index % 50 === 0) ops.push(["update", `qix:p${paragraph}`, ["align"], name]);
    if (index % 50 === 19) ops.push(["deleteText", text, 5, 12]);
    // Index 39 types the last letter of its word at 29, so the split at 30 falls right behind it.
    // The new ids end with the author's name because both authors split the same text and
    // paragraph.
    if (index % 50 === 39) {
      ops.push(["splitText", text, 30, `${text}${name}`], ["split", `${text}${name}`, `qix:p${paragraph}${name}`]);
    }
    const event = manager.createEvent({ ops });
    manager.add(event);
    return event;
  });
}

/** Merges the concurrent events of two authors, and returns the duration of each step. */
function merge(): number[] {
  const [mine, theirs] = [openBook("mine"), openBook("theirs")];
  write(mine.manager, "mine");
  // The other author's events are all written before the first slice runs, and neither author has
  // seen the other's, so all 1,000 are concurrent with mine.
  const task = mine.manager.receiveDeferred(write(theirs.manager, "theirs"));
  const times: number[] = [];
  for (let isDone = false; !isDone; ) {
    const start = performance.now();
    // The last call, which reports the end, may also do work and is therefore timed too.
    isDone = task.next().done === true;
    times.push(performance.now() - start);
  }
  return times;
}

/**
 * Makes each word of a text bold separately, and then removes the formatting. Returns a function that joins the pieces,
 * which have the same formatting again.
 */
function formatWords(): () => void {
  const text = { _tp: "TN", _id: "qix:t", _txt: "слово ".repeat(WORDS) } as const;
  const { manager } = openBook("mine", { _tp: "DN", _id: "qix:d", _c: [{ _tp: "PN", _id: "qix:p", _c: [text] }] });
  const change = (ops: DocumentOp[]) => manager.add(manager.createEvent({ ops }));
  const pieces: string[] = [];
  for (let index = 0; index < WORDS; index++) {
    const [word, rest] = [`qix:word${index}`, `qix:rest${index}`];
    // The first split is at 0 and leaves the original text empty. Later ones are at 1, behind the
    // space that starts the previous rest, so each round cuts off one word of five letters.
    change([
      ["splitText", pieces.at(-1) ?? text._id, index && 1, word],
      ["splitText", word, 5, rest],
      ["update", word, ["isBold"], true],
    ]);
    pieces.push(word, rest);
  }
  // A single event clears all 800 pieces, two for each word.
  change(pieces.map((id) => ["update", id, ["isBold"], undefined]));
  // The pieces are joined in document order, so each one directly follows the text that has grown
  // so far.
  return () => change(pieces.map((id) => ["union", text._id, id]));
}

export default [
  {
    name: "merging: 1,000 events into 1,000 others in 260 pages",
    limit: 5000,
    rounds: 3,
    run: () => merge().reduce((total, time) => total + time, 0),
  },
  {
    name: "merging: its longest step without a pause",
    limit: 50,
    rounds: 3,
    run: () => Math.max(...merge()),
  },
  {
    name: `joining: a text of which ${WORDS} words were formatted`,
    limit: 2000,
    prepare: formatWords,
    run: (join: () => void) => join(),
  },
] satisfies Benchmark[];
