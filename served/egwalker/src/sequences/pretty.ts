import { FugueArraySequence } from "./FugueArraySequence.ts";
import { type FugueItem, FugueSequence } from "./FugueSequence.ts";
import type { Sequence } from "./Sequence.ts";
import type { SequenceItem } from "./SequenceItem.ts";

/**
 * The children of an item. Settled items are children of the root, because the position of their insertion isn't
 * stored.
 */
interface Slots {
  readonly left: FugueItem<any>[];
  readonly right: FugueItem<any>[];
}

/**
 * Returns a sequence as text with one line for each item, for debugging: as a tree, or as a list for YATA sequences.
 */
export function pretty(sequence: Sequence<any, any>): string {
  if (!(sequence instanceof FugueSequence)) {
    const items = itemsOf(sequence).map((item) => `  ${getNodeInfo(item)}${item.exists ? "" : " (deleted)"}`);
    return ["YATA: [", ...items, "]"].join("\n");
  }
  const slotsOf = findSlots(sequence);
  const lines = [`ROOT: ${sequence instanceof FugueArraySequence ? "ROOT" : "†"}`];
  const draw = (parent: FugueItem<any>, prefix: string) => {
    const { left, right } = slotsOf(parent);
    const children = [...left, ...right];
    for (const [at, child] of children.entries()) {
      const isLast = at === children.length - 1;
      lines.push(`${prefix}${isLast ? "└" : "├"}─${at < left.length ? "L" : "R"}─ ${getNodeInfo(child)}`);
      draw(child, prefix + (isLast ? "    " : "│   "));
    }
  };
  draw(sequence.root, "");
  return lines.join("\n");
}

export interface PrettyOptions {
  readonly indent?: number;
  readonly siblingsSep?: string;
  readonly slotsSep?: string;
  /** Whether to include colours for a terminal. */
  readonly useAnsi?: boolean;
}

const [RED, GREEN, _YELLOW, MAGENTA, CYAN] = [31, 32, 33, 35, 36];
const COLOURS = new RegExp(`${"\u001B"}\\[\\d+m`, "g");

/** Lines of the same width. */
type Block = readonly string[];

/**
 * Returns a tree as text from top to bottom, for debugging. Each item is above the gap between its left and right
 * children.
 */
export function pretty2(sequence: FugueSequence<any>, options: PrettyOptions = {}): string {
  const { indent = 0, siblingsSep = ", ", slotsSep = "|", useAnsi = false } = options;
  const slotsOf = findSlots(sequence);
  const draw = (item: FugueItem<any>): Block => {
    const { left, right } = slotsOf(item);
    const [before, behind] = [left, right].map((children) =>
      children.length ? [beside(children.map(draw), coloured(siblingsSep, MAGENTA))] : [],
    ) as [Block[], Block[]];
    const hasChildren = before.length + behind.length > 0;
    const rows = hasChildren ? beside([...before, [coloured(slotsSep, MAGENTA)], ...behind], " ") : [];
    const label = " ".repeat(before.length ? widthOf(before[0]![0]!) + 1 : 0) + labelOf(item);
    const width = Math.max(...[label, ...rows].map(widthOf));
    return [label, ...rows].map((line) => " ".repeat(indent) + line + " ".repeat(width - widthOf(line)));
  };
  const lines = draw(sequence.root).map((line) => line.trimEnd().slice(indent));
  return useAnsi ? lines.join("\n") : lines.join("\n").replace(COLOURS, "");
}

/** Joins blocks horizontally. The separator is only in the first line. */
function beside(blocks: readonly Block[], separator: string): Block {
  const gap = " ".repeat(widthOf(separator));
  return Array.from({ length: Math.max(...blocks.map(({ length }) => length)) }, (_, row) =>
    blocks.map((block) => block[row] ?? " ".repeat(widthOf(block[0]!))).join(row ? gap : separator),
  );
}

function labelOf({ value }: SequenceItem<any>): string {
  if (!value) return coloured("ROOT", CYAN);
  const signs = [value.exists, value.settled].map((is) => (is ? coloured("✓", GREEN) : coloured("✗", RED)));
  return (value.opId ?? "?") + signs.join("");
}

function coloured(text: string, colour: number): string {
  return `\u001B[${colour}m${text}\u001B[0m`;
}

function widthOf(text: string): number {
  return text.replace(COLOURS, "").length;
}

function findSlots(sequence: FugueSequence<any>): (item: FugueItem<any>) => Slots {
  const found = new Map<FugueItem<any>, Slots>();
  const slotsOf = (item: FugueItem<any>): Slots => found.get(item) ?? { left: [], right: [] };
  for (const item of itemsOf(sequence)) {
    const parent = item.isFree ? sequence.root : item.parent!;
    const slots = slotsOf(parent);
    slots[item.isFree || !item.isLeft ? "right" : "left"].push(item);
    found.set(parent, slots);
  }
  return slotsOf;
}

function itemsOf<Item extends SequenceItem<any>>({ root }: Sequence<any, Item>): Item[] {
  const items: Item[] = [];
  for (let item = root.next; item; item = item.next) items.push(item);
  return items;
}

/**
 * Returns the op that has inserted an item, and the class of its value. "ST" marks items of the stored document.
 */
function getNodeInfo({ value }: SequenceItem<any>): string {
  const opId: string | undefined = value.opId;
  return opId === undefined ? "[node]" : `[${opId.startsWith("0/") ? "ST" : "OP"}:${opId}] ${value.constructor.name}`;
}
