/*
 * Checks the order in which three containers return their values, what they drop, and how they
 * behave once emptied. Each test takes one instance through a chain of calls, so an expectation
 * depends on the calls before it, and moving a line changes the later results.
 */
import { expect, it } from "vitest";
import { BoundedStack } from "./BoundedStack.ts";
import { IterableWeakSet } from "./IterableWeakSet.ts";
import { RingQueue } from "./RingQueue.ts";

it("RingQueue returns values in their order, also after its buffer was compacted", () => {
  const queue = RingQueue.from(Array.from({ length: 100 }, (_, i) => i));
  for (let i = 0; i < 80; i++) expect(queue.dequeue()).toBe(i);
  queue.enqueue(100);
  // Of the values 0 to 99, 20 are left after 80 removals, and the added 100 makes 21, starting at
  // 80.
  expect(queue.size()).toBe(21);
  expect([...queue]).toEqual(Array.from({ length: 21 }, (_, i) => 80 + i));
  queue.clear();
  queue.enqueue(7);
  expect([queue.peek(), queue.dequeue(), queue.isEmpty()]).toEqual([7, 7, true]);
  expect(() => queue.dequeue()).toThrow("Queue is empty");
  expect(() => new RingQueue(-1)).toThrow("Initial capacity must be a non-negative number");
});

it("BoundedStack keeps the newest values", () => {
  const stack = BoundedStack.from([1, 2, 3, 4], 3);
  expect([...stack]).toEqual([4, 3, 2]);
  // The elements are evaluated from left to right: `pop` removes 4 before `last` and `size` are
  // read, so these give 3 and 2.
  expect([stack.first(), stack.pop(), stack.last(), stack.size]).toEqual([2, 4, 3, 2]);
  stack.setCapacity(4);
  stack.push(5, 6, 7);
  expect([...stack]).toEqual([7, 6, 5, 3]);
  // Shrinking drops the oldest values, so only 7 stays.
  stack.setCapacity(1);
  expect([...stack]).toEqual([7]);
  stack.setCapacity(0);
  stack.push(8);
  expect([stack.size, stack.pop()]).toEqual([0, undefined]);
  expect(() => stack.setCapacity(-1)).toThrow("Capacity must be at least 0");
});

it("IterableWeakSet iterates over its members", () => {
  const [a, b, c] = [{}, {}, {}];
  const set = new IterableWeakSet([a, b, c, a]);
  expect([set.delete(b), set.delete(b), set.size, set.has(a)]).toEqual([true, false, 2, true]);
  expect([...set]).toEqual([a, c]);
  expect(set.entries().toArray()).toEqual([
    [a, a],
    [c, c],
  ]);
  const seen: object[] = [];
  set.forEach((member) => seen.push(member));
  expect([seen, `${set}`]).toEqual([[a, c], "[object IterableWeakSet]"]);
  set.clear();
  expect([set.size, set.has(a), set.add(a).size]).toEqual([0, false, 1]);
});
