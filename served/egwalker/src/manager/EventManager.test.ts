/*
 * Lets two users exchange events and checks that their documents end up equal. Each `User` joins
 * an event manager to a `Words` replica, and nothing passes between users unless a test hands the
 * events returned by `add` or `undo` to `receive`. That lets a test delay, repeat or reorder them
 * at will.
 */
import { describe, expect, it } from "vitest";
import type { EditEvent } from "../events/EditEvent.ts";
import { EventIds } from "../events/eventIds.ts";
import { Words } from "../testing/Words.ts";
import { EventManager } from "./EventManager.ts";

type WordEvent = EditEvent<readonly [string]>;

class User {
  readonly words = new Words();
  readonly errors: string[] = [];
  readonly events: EventManager<readonly [string], readonly [string]>;

  constructor(name: string) {
    const onError = (error: Error) => this.errors.push(error.message);
    this.events = new EventManager({ replica: this.words, onError, ids: new EventIds(name) });
  }

  add(word: string): WordEvent {
    const event = this.events.createEvent({ ops: [[word]] });
    this.events.add(event);
    return event;
  }

  undo({ id }: WordEvent): WordEvent {
    const event = this.events.createEvent({ undoOf: id });
    // An undo isn't shown by the document yet, so it goes through `merge` instead of `add`.
    this.events.merge([event]);
    return event;
  }

  receive(...events: unknown[]): string {
    // The round trip through JSON gives the receiver its own copies, as if the events had been
    // sent.
    return JSON.stringify(this.events.receive(JSON.parse(JSON.stringify(events))));
  }
}

describe("the events of two users", () => {
  it("result in the same document if they arrive late, repeatedly or out of order", () => {
    const [anna, boris] = [new User("anna"), new User("boris")];
    const [one, two] = [anna.add("one"), boris.add("two")];
    const undo = anna.undo(one);
    expect([undo.undoable, undo.frontier, anna.words.text]).toEqual([false, [one.id], ""]);
    // The undo waits for the event that it follows. When that arrives, both take effect in one
    // merge, so no change remains to report.
    expect([boris.receive(undo), boris.receive(one, one)]).toEqual(["[]", "[]"]);
    expect(anna.receive(two)).toBe('[["two"]]');
    const redo = anna.undo(undo);
    expect(boris.receive(redo, two)).toBe('[["one two"]]');
    expect([anna.words.text, anna.events.currentFrontier]).toEqual(["one two", boris.events.currentFrontier]);

    const known = anna.events.events;
    const isGone = anna.events.setCriticalFrontier(anna.events.currentFrontier);
    const [next, last] = [
      { id: "8.c", frontier: [redo.id] },
      { id: "9.c", frontier: ["8.c"] },
    ];
    // The test remembers what it has seen: `last` is only recognised once `next`, its parent, has
    // been checked.
    expect([last, ...known, next, last].map(isGone)).toEqual([false, true, true, true, true, true, true]);
    expect(anna.events.events).toEqual([]);
    const three = boris.add("three");
    expect(anna.receive(one, undo)).toBe("[]");
    expect([anna.receive(three), anna.errors, boris.errors]).toEqual(['[["one three two"]]', [], []]);
  });

  it("have no effect on either side if they fail, and later events are still applied", () => {
    const [anna, boris] = [new User("anna"), new User("boris")];
    const one = anna.add("one");
    // The second operation fails, so the first must not remain either, and the frontier stays at
    // `one`.
    const own = anna.events.createEvent({ ops: [["new"], ["bad"]] });
    expect([anna.events.add(own), anna.events.currentFrontier]).toEqual([false, [one.id]]);

    // Boris hasn't received `one` yet, so undoing it has no effect on either side, while the added
    // word counts.
    const unknown = boris.events.createEvent({ undoOf: one.id, ops: [["two"]] });
    boris.events.merge([unknown]);
    boris.receive(one);
    // The two malformed values are each reported, and the valid event beside them is still merged.
    anna.receive(unknown, { ...own, frontier: "1.anna" }, null);
    expect([anna.words.text, boris.words.text]).toEqual(["one two", "one two"]);
    expect(anna.errors).toEqual([
      "CRDTError: No such word",
      "CRDTError: What was received is no event",
      "CRDTError: What was received is no event",
    ]);
    const three = boris.add("three");
    expect(anna.receive(three)).toBe('[["one three two"]]');
  });
});
