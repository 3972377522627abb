/*
 * Checks the counters directly while controls are retreated, advanced, undone, cloned and
 * released, as happens when concurrent events are merged.
 */
import { describe, expect, it } from "vitest";
import type { Control } from "./Control.ts";
import { ExistenceCounter } from "./ExistenceCounter.ts";
import { IncDecCounter } from "./IncDecCounter.ts";

function counters({ incCounter, decCounter }: IncDecCounter) {
  return [incCounter, decCounter];
}

describe("controls", () => {
  it("reach the requested existence from any counter, and revert exactly their own change", () => {
    const value = new ExistenceCounter();
    value.counter = -2;
    // From -2, the control adds 3 to reach 1. The second retreat below does nothing, because a
    // control gives back its amount only once.
    const control = value.increment();
    expect([value.counter, value.meanable]).toEqual([1, true]);
    control.retreat();
    control.retreat();
    expect([value.counter, value.meanable]).toEqual([-2, false]);

    const place = new IncDecCounter();
    place.incCounter = 1;
    // One insertion needs a `decCounter` of 2 to be outweighed, so the removal adds 2 and its undo
    // takes exactly 2 away.
    const removal = place.decrement();
    expect([counters(place), place.exists]).toEqual([[1, 2], false]);
    removal.undo();
    expect([counters(place), place.exists]).toEqual([[1, 0], true]);
  });

  it("are undone only once if several users undo them concurrently", () => {
    const value = new IncDecCounter();
    const insertion = value.increment();
    const removal = value.decrement();
    const first = removal.undo()!;
    // With the first undo taken out, the removal is in effect again and can be undone a second
    // time, as by a user who doesn't know of the first undo.
    first.retreat();
    const second = removal.undo()!;
    first.advance();
    const clone = value.clone();
    expect([value, clone].map(counters)).toEqual([
      [1, 0],
      [1, 0],
    ]);
    // One undo still stands, so the removal stays reverted. Only when `first` retreats too does
    // its amount of 2 return.
    second.retreat();
    insertion.undo();
    expect([counters(value), value.exists]).toEqual([[0, 0], false]);
    first.retreat();
    expect(counters(value)).toEqual([0, 2]);
  });

  it("are cloned together with their value, and belong to the same event", () => {
    const value = new IncDecCounter();
    const event = new Set<Control>();
    // The control must join the set before the value is cloned, because a clone takes over the set
    // that its original has at that time.
    value.increment().collectToSet(event);
    const clone = value.clone();
    expect([event.size, clone.meanable]).toEqual([2, true]);
    for (const control of event) control.retreat();
    expect([value.meanable, clone.meanable]).toEqual([false, false]);
    for (const control of event) control.advance();
    // Releasing removes each control from the set during the loop but keeps its amount, so the
    // clone still exists.
    for (const control of event) control.release();
    expect([event.size, value.stable, clone.stable, clone.exists]).toEqual([0, true, true, true]);
  });
});
