/*
 * Tests with random sessions that replicas of a text converge, whichever order they receive events
 * in and whenever they settle or reload. `write` plays a list of actions on three replicas that
 * share one list of events, then delivers the rest to each. The resulting texts must be equal for
 * every collection type, and the two Fugue types must also agree with each other.
 */
import fc from "fast-check";
import { describe, expect, it } from "vitest";
import type { CollectionType } from "./createSequence.ts";
import { type TextEvent, TextReplica } from "./testing/TextReplica.ts";

const types: CollectionType[] = ["fugue-tree", "fugue-array", "yata"];

/**
 * The order matters: `write` treats all steps up to `Fail` as edits.
 */
enum Step {
  Type,
  Replace,
  Fail,
  Receive,
  Meet,
  Settle,
  Load,
}

type Action = { step: Step; author: number; at: number; length: number };

const actions = fc.array(
  fc.record<Action>({
    step: fc.constantFrom(
      ...[
        Step.Type,
        Step.Type,
        Step.Type,
        Step.Replace,
        Step.Fail,
        Step.Receive,
        Step.Receive,
        Step.Meet,
        Step.Settle,
        Step.Load,
      ],
    ),
    author: fc.nat(2),
    at: fc.nat(30),
    length: fc.nat(3),
  }),
  { maxLength: 40, size: "max" },
);

/** Lets three authors write into one text, and returns the resulting text of each. */
function write(type: CollectionType, steps: readonly Action[]) {
  const replicas = [0, 1, 2].map(() => new TextReplica(type));
  const events: TextEvent[] = [];
  // The last state that all replicas had in common. Only these events may be settled, since every
  // later event has them in its past.
  let meeting: { events: ReadonlySet<TextEvent>; text: string } = { events: new Set(), text: "" };
  // Gives each typed letter its own character, so that a duplicate shows up in the final text.
  let letters = 0;
  const receive = (replica: TextReplica, at: number, limit: number) => {
    for (let count = 0; count < limit; count++) {
      // An event can only be applied after its whole past. `at` chooses among those that are
      // ready, which varies the order between replicas.
      const known = events.filter(
        (event) => !replica.events.has(event) && [...event.past].every((past) => replica.events.has(past)),
      );
      if (!known.length) return;
      replica.apply(known[at % known.length]!);
    }
  };
  for (const { step, author, at, length } of steps) {
    const replica = replicas[author]!;
    const { text } = replica;
    if (step <= Step.Fail) {
      // Any position including the end: with 4 letters, `at` 9 gives 9 % 5 = 4.
      const index = at % (text.length + 1);
      // Limited to the text behind the index: with 5 letters, index 3 and length 3, it is min(4,
      // 2) = 2.
      const deleted = step === Step.Replace ? Math.min(length + 1, text.length - index) : 0;
      const inserted = Array.from({ length: step === Step.Replace ? length : length + 1 }, () =>
        String.fromCharCode(0x4e00 + letters++),
      ).join("");
      // A copy, because `apply` adds the event to the replica's own set.
      const past = new Set(replica.events);
      const hasFailed = step === Step.Fail;
      const rank = events.length % 3;
      const event = { id: events.length, author, past, index, inserted, deleted, rank, hasFailed };
      events.push(event);
      replica.apply(event);
      expect(replica.text).toBe(text.slice(0, index) + (hasFailed ? "" : inserted) + text.slice(index + deleted));
    } else if (step === Step.Receive) {
      receive(replica, at, length + 1);
    } else if (step === Step.Meet) {
      for (const each of replicas) receive(each, at, Infinity);
      meeting = { events: new Set(events), text };
      // `text` was read before the replica received the missing events, so it is replaced here.
      meeting.text = replica.text;
    } else if (step === Step.Settle) {
      // Meetings only grow, so comparing sizes shows whether there is something new to settle.
      if (meeting.events.size > replica.settled.size) replica.settle(meeting.events);
    } else if (replica.events.size === meeting.events.size) {
      // The replica has all events of the meeting, so equal sizes mean equal sets. With further
      // events, loading would lose them.
      replicas[author] = TextReplica.load(type, meeting.text, meeting.events);
    }
  }
  for (const replica of replicas) receive(replica, 0, Infinity);
  return replicas.map((replica) => replica.text);
}

describe.each(types)("a sequence of type %s", (type) => {
  it("is equal on all replicas, regardless of when they forget or load settled items", () => {
    fc.assert(
      fc.property(actions, (steps) => {
        const [first, ...others] = write(type, steps);
        if (type === "fugue-array") expect(first).toBe(write("fugue-tree", steps)[0]);
        for (const other of others) expect(other).toBe(first);
        expect(new Set(first).size).toBe(first!.length);
      }),
      { numRuns: Number(process.env.RUNS ?? 1000) },
    );
  });

  it("doesn't interleave words that are typed concurrently at the same position", () => {
    const replicas = [new TextReplica(type), new TextReplica(type)];
    // Each letter is an event of its own that knows only the earlier letters of its word. Both
    // first letters have an empty past and no rank, so the author decides and "first" precedes
    // "other".
    const events = replicas.flatMap((replica, author) =>
      Array.from(["first", "other"][author]!, (inserted, index) => {
        const past = new Set(replica.events);
        const event = { id: 10 * author + index, author, past, index, inserted, deleted: 0 };
        replica.apply(event);
        return event;
      }),
    );
    for (const replica of replicas) {
      for (const event of events) if (!replica.events.has(event)) replica.apply(event);
      expect(replica.text).toBe("firstother");
    }
  });
});
