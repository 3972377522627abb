import { FugueArraySequence } from "./FugueArraySequence.ts";
import { type FugueItem, FugueSequence } from "./FugueSequence.ts";
import type { Sequence } from "./Sequence.ts";
import type { SequenceItem } from "./SequenceItem.ts";

/** What hangs on an item. Whatever all replicas know hangs on the root, since nobody keeps where it was put. */
interface Slots {
  readonly left: FugueItem<any>[];
  readonly right: FugueItem<any>[];
}

/** Draws a sequence for developers, with one line for each item: as a tree, or as the list that it is. */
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
  /** Whether a terminal shows it, in colours. */
  readonly useAnsi?: boolean;
}

const [RED, GREEN, _YELLOW, MAGENTA, CYAN] = [31, 32, 33, 35, 36];
const COLOURS = new RegExp(`${"\u001B"}\\[\\d+m`, "g");

/** Lines of the same width. */
type Block = readonly string[];

/** Draws a tree from above: each item stands over the gap between what hangs on its left and on its right. */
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

/** The separator only stands in the first line. */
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

/** The op that has brought an item, and what it is. That of a stored document counts as there from the start. */
function getNodeInfo({ value }: SequenceItem<any>): string {
  const opId: string | undefined = value.opId;
  return opId === undefined ? "[node]" : `[${opId.startsWith("0/") ? "ST" : "OP"}:${opId}] ${value.constructor.name}`;
}
