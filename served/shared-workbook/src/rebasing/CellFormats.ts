import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import { isEqual } from "@zorvy/utils";
import type { SpreadsheetModel, XfNode } from "@zorvy/workbook";

/** What there is of a cell that users can change apart from each other, as the bits of a number: its value, and parts of its format. */
export type CellParts = number;

export const NO_PART: CellParts = 0;
export const VALUE: CellParts = 1;
export const ALL_PARTS: CellParts = -1;

type Fields = Readonly<Record<string, any>>;

/** The node that says a part, and its fields there. */
const PARTS = [
  ["xf", "numFmtId"],
  ["xf", "fillId"],
  ["xf", "protection"],
  ["xf", "quotePrefix"],
  ["xf", "xfId"],
  ["font", "b"],
  ["font", "i"],
  ["font", "u"],
  ["font", "strike"],
  ["font", "vertAlign"],
  ["font", "sz"],
  ["font", "color"],
  ["font", "name", "family", "charset", "scheme"],
  ["border", "left", "start"],
  ["border", "right", "end"],
  ["border", "top"],
  ["border", "bottom"],
  ["border", "diagonal", "diagonalUp", "diagonalDown"],
  ["alignment", "horizontal", "indent"],
  ["alignment", "vertical"],
  ["alignment", "textRotation"],
  ["alignment", "wrapText", "shrinkToFit"],
  ["alignment", "readingOrder"],
] as const;

/** All else that a format can say. */
const OTHERS: CellParts = 2 << PARTS.length;

/** Which flag says that a part counts, and not what the named style has instead. */
const FLAGS: Readonly<Record<string, string>> = {
  numFmtId: "applyNumberFormat",
  fillId: "applyFill",
  protection: "applyProtection",
  font: "applyFont",
  border: "applyBorder",
  alignment: "applyAlignment",
};

type Format = Readonly<Record<(typeof PARTS)[number][0], Fields>>;
type ListName = "cellXfs" | "fonts" | "borders";

const ITEMS = { cellXfs: "xf", fonts: "font", borders: "border" } as const;

/** The cell formats of a workbook, with those that a bundle adds. */
export class CellFormats {
  /** What has to be done before cells can have the styles that were joined. */
  readonly added: EditInstruction[] = [];
  readonly #lists: Readonly<Record<ListName, Fields[]>>;
  readonly #differences = new Map<number, CellParts>();
  readonly #joined = new Map<CellParts, Map<number, number>>();

  constructor({ styleSheet: { cellXfs, fonts, borders } }: SpreadsheetModel) {
    this.#lists = { cellXfs: [...cellXfs.xf], fonts: [...fonts.font], borders: [...borders.border] };
  }

  /** Takes notice of what a step adds to the formats. */
  follow(step: EditInstruction): void {
    if (step.t !== SheetOp.InsertElement || step.path[0] !== "styleSheet") return;
    const [, name, , index] = step.path;
    const list = this.#lists[name as ListName] as Fields[] | undefined;
    if (!list) return;
    list[Number(index)] = step.content as Fields;
    this.#differences.clear();
  }

  /** In which parts two styles differ. */
  partsBetween(one: number, other: number): CellParts {
    if (one === other) return NO_PART;
    const key = pairOf(one, other);
    const known = this.#differences.get(key);
    if (known !== undefined) return known;
    const parts = differences(this.#formatOf(one), this.#formatOf(other));
    this.#differences.set(key, parts);
    return parts;
  }

  /** The style that has these parts of the first one, and all others of the second. */
  join(own: number, present: number, parts: CellParts): number {
    const differing = this.partsBetween(own, present);
    if (!(differing & ~parts)) return own;
    if (!(differing & parts)) return present;
    let joined = this.#joined.get(parts);
    if (!joined) this.#joined.set(parts, (joined = new Map()));
    const key = pairOf(own, present);
    const known = joined.get(key) ?? this.#joinFormats(this.#formatOf(own), this.#formatOf(present), parts);
    joined.set(key, known);
    return known;
  }

  /** An index past its list reads as the default. */
  #formatOf(style: number): Format {
    const { cellXfs, fonts, borders } = this.#lists;
    const xf: XfNode = cellXfs[style] ?? cellXfs[0] ?? {};
    const { fontId = 0, borderId = 0, alignment = {} } = xf;
    return { xf: xf as Fields, font: fonts[fontId] ?? {}, border: borders[borderId] ?? {}, alignment };
  }

  #joinFormats(own: Format, present: Format, parts: CellParts): number {
    const next = { xf: copyOf(present.xf), font: copyOf(present.font), border: copyOf(present.border) };
    const alignment = copyOf(present.alignment);
    const changed = new Set<string>();
    for (const [at, [holder, ...fields]] of PARTS.entries()) {
      if (!(parts & bitOf(at)) || !differ(own[holder], present[holder], fields)) continue;
      const node = holder === "alignment" ? alignment : next[holder];
      for (const field of fields) {
        if (own[holder][field] === undefined) delete node[field];
        else node[field] = own[holder][field];
      }
      changed.add(holder === "xf" ? fields[0]! : holder);
    }
    const { xf, font, border } = next;
    if (changed.has("font")) xf.fontId = this.#findOrAdd("fonts", font);
    if (changed.has("border")) xf.borderId = this.#findOrAdd("borders", border);
    if (changed.has("alignment")) xf.alignment = alignment;
    for (const name of changed) if (FLAGS[name]) xf[FLAGS[name]] = true;
    return this.#findOrAdd("cellXfs", xf);
  }

  #findOrAdd(name: ListName, item: Fields): number {
    const list = this.#lists[name];
    const said = whatSays(item);
    const found = list.findIndex((other) => isEqual(whatSays(other), said));
    if (found >= 0) return found;
    const path = ["styleSheet", name, ITEMS[name], list.length];
    this.added.push({ t: SheetOp.InsertElement, path, content: item, rollback: true });
    return list.push(item) - 1;
  }
}

/** Two styles as one number. A string for each cell would take longer than all else. */
function pairOf(one: number, other: number): number {
  return one * 2 ** 26 + other;
}

function bitOf(part: number): CellParts {
  return 2 << part;
}

function differences(one: Format, other: Format): CellParts {
  const parts = PARTS.reduce(
    (sum, [holder, ...fields], at) => (differ(one[holder], other[holder], fields) ? sum | bitOf(at) : sum),
    NO_PART,
  );
  return parts || OTHERS;
}

function differ(one: Fields, other: Fields, fields: readonly string[]): boolean {
  // A side of a border that isn't drawn may have an empty node.
  const saidIn = (node: Fields, field: string) => (isEqual(node[field], {}) ? undefined : node[field] || undefined);
  return fields.some((field) => !isEqual(saidIn(one, field), saidIn(other, field)));
}

/** A node for another one to be made of, without what only tells how its file has written it. */
function copyOf(node: Fields): Record<string, unknown> {
  const { _id, order_, source_, spelledOut_, ...fields } = node;
  return fields;
}

/** The fields of a node that would mean something else if they weren't there. */
function whatSays(node: Fields): Fields {
  const says = ([name, value]: [string, unknown]) =>
    value !== undefined && !(value === true && name.startsWith("apply")) && !(value === 0 && name.endsWith("Id"));
  return Object.fromEntries(Object.entries(copyOf(node)).filter(says));
}
