/*
 * Checks the order in which the map drops entries, and when a decorated getter or method is
 * evaluated again. A counter of evaluations makes a remembered value visible, since a repeated
 * number means that nothing was computed.
 */
import { runToEnd } from "@zorvy/utils";
import { describe, expect, it } from "vitest";
import { DestroyNotifier } from "./DestroyNotifier.ts";
import { FixedSizeMap } from "./FixedSizeMap.ts";
import { ReadingVersioner } from "./Versioner.ts";
import { versioned } from "./versioned.ts";

describe("FixedSizeMap", () => {
  it("drops the least recently used entry", () => {
    const map = new FixedSizeMap(2, [
      ["a", 1],
      ["b", 2],
    ]);
    // This read makes "b" the oldest entry, so "c" replaces it.
    map.get("a");
    map.set("c", 3);
    expect([...map]).toEqual([
      ["c", 3],
      ["a", 1],
    ]);
    // "a" keeps its value 1 and moves ahead of "c", which "d" then replaces.
    expect([map.getOrInsert("a", 5), map.getOrInsertComputed("d", (key) => key.length), map.has("c")]).toEqual([
      1,
      1,
      false,
    ]);
    expect([map.delete("a"), map.delete("a"), [...map.keys()], map.head, map.tail]).toEqual([
      true,
      false,
      ["d"],
      ["d", 1],
      ["d", 1],
    ]);
    expect(() => new FixedSizeMap(0)).toThrow("maxSize must be a positive integer");
  });
});

class Text extends DestroyNotifier {
  reads = 0;

  constructor(readonly versioner: ReadingVersioner) {
    super();
  }

  @versioned
  get length(): number {
    return ++this.reads;
  }

  @versioned(1)
  first(): string | undefined {
    this.reads++;
    // A stored undefined must count as known, or the method would run again.
    return undefined;
  }
}

describe("a versioned value", () => {
  it("is evaluated once while the document doesn't change", () => {
    const versioner = new ReadingVersioner();
    const text = new Text(versioner);
    const read = () => [text.length, text.first(), text.length, text.first(), text.reads];
    expect(read()).toEqual([1, undefined, 3, undefined, 4]);
    // The second read runs after the inner call has ended, but the outer one still keeps the
    // version, so the values stay.
    expect(versioner.immutable(() => versioner.immutable(read).concat(read()))).toEqual([
      ...[5, undefined, 5, undefined, 6],
      ...[5, undefined, 5, undefined, 6],
    ]);
    function* slices() {
      yield;
      const known = read();
      text.destroy();
      return [...known, text.length];
    }
    // Leaving discarded the earlier values, so counting goes on at 7. Destroying the text empties
    // its store, hence 9 within the same version.
    expect(runToEnd(versioner.immutableDeferred(slices()))).toEqual([7, undefined, 7, undefined, 8, 9]);
    expect([versioner.isEnabled(), text.length]).toEqual([false, 10]);
  });
});
