/*
 * Checks the text that the two debug printers return for one small sequence, and for empty ones in
 * the case of `pretty`. The letters carry fixed flags instead of deriving them from events, so the
 * sequence is built directly with `addAfter`.
 */
import { expect, it } from "vitest";
import { type CollectionType, createSequence, createSequenceItem } from "./createSequence.ts";
import type { FugueSequence } from "./FugueSequence.ts";
import { pretty, pretty2 } from "./pretty.ts";
import type { SequenceValue } from "./SequenceItem.ts";

class Letter implements SequenceValue {
  readonly isPresent = true;

  constructor(
    readonly opId: string,
    readonly exists: boolean,
    readonly settled: boolean,
  ) {}

  /**
   * Never returns 0, as the interface demands. The two directions only agree because each letter
   * has its own id.
   */
  compareTo(other: this): number {
    return this.opId < other.opId ? -1 : 1;
  }
}

/** Returns a sequence with a stored letter, followed by two new ones and a deleted letter between these. */
function openSequence(type?: CollectionType) {
  const sequence = createSequence<Letter>(undefined, type);
  const add = (target: typeof sequence.root, opId: string, exists = true, settled = false) => {
    const item = createSequenceItem(new Letter(opId, exists, settled), type);
    sequence.addAfter(target, item);
    return item;
  };
  const stored = add(sequence.root, "0/1", true, true);
  const first = add(stored, "1.a/0");
  add(first, "2.a/0");
  // Also added after `first`, so it lands before the previous letter: the order is 0/1, 1.a/0,
  // 3.a/0, 2.a/0.
  add(first, "3.a/0", false);
  return sequence;
}

it("pretty prints a sequence as a tree or list", () => {
  expect(pretty(openSequence())).toBe(
    [
      "ROOT: †",
      "├─R─ [ST:0/1] Letter",
      "└─R─ [OP:1.a/0] Letter",
      "    └─R─ [OP:2.a/0] Letter",
      "        └─L─ [OP:3.a/0] Letter",
    ].join("\n"),
  );
  expect(pretty(createSequence(undefined))).toBe("ROOT: †");
  expect(pretty(createSequence(undefined, "yata"))).toBe("YATA: [\n]");
  // Index 0 is the heading, so index 3 is the third item.
  expect(pretty(openSequence("yata")).split("\n")[3]).toBe("  [OP:3.a/0] Letter (deleted)");
});

it("pretty2 prints a sequence as a tree from top to bottom", () => {
  const sequence = openSequence() as unknown as FugueSequence;
  // The signs show `exists`, then `settled`. 3.a/0 is left of the bar because it is a left child
  // of 2.a/0.
  const lines = ["ROOT", "| 0/1✓✓, 1.a/0✓✗", "         |         2.a/0✓✗", "           3.a/0✗✗ |"];
  expect(pretty2(sequence)).toBe(lines.join("\n"));
  expect(pretty2(sequence, { useAnsi: true, indent: 2 })).toContain("\u001B[36mROOT\u001B[0m");
});
