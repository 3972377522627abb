import { REMOVED, type TreeInstruction, TreeOp, type Update } from "@zorvy/document-editor/editing";
import { eventOf } from "@zorvy/egwalker";
import { type DocumentNode, type Snapshot, valueAt } from "@zorvy/zizove";
import { TableColumns } from "./TableColumns.ts";

interface Part {
  readonly update: Update;
  readonly event: string;
}

/** Where a document has what its text names by an id. */
const STYLES = "styles/collection/";
const LISTS = "numbering/numsCollection/";
const LOOKS = "numbering/abstractNumsCollection/";

/**
 * Sees to it that a style or a list stays for the text of others that has it when whoever has brought it into the document undoes that. All pages
 * that have the same events come to the same.
 */
export class KeptDefinitions {
  /** By their places: what has brought each one there, and what has changed it since. */
  readonly #made = new Map<string, Part[]>();
  /** By the events that have put some back: their places. */
  readonly #kept = new Map<string, string[]>();

  constructor(private readonly document: DocumentNode) {}

  /** Has to be told of each instruction. */
  note(instruction: TreeInstruction, opId: string): void {
    if (instruction[0] !== TreeOp.Update) return;
    const [, , path, value] = instruction;
    const place = path.slice(0, 3).join("/");
    if (![STYLES, LISTS, LOOKS].some((start) => place.startsWith(start))) return;
    const part = { update: instruction, event: eventOf(opId) };
    if (path.length > 3) this.#made.get(place)?.push(part);
    else if (value !== REMOVED) {
      this.#made.set(place, [part]);
      if (TableColumns.isFitting(opId)) this.#kept.set(part.event, [...(this.#kept.get(part.event) ?? []), place]);
    }
  }

  /** Returns what puts back those that are gone, though text has them. */
  findMisfits(isUndone: (event: string) => boolean): TreeInstruction[] {
    const lost = [...this.#made].filter(([place]) => !this.#find(place));
    if (!lost.length) return [];
    const used = this.#findUsed();
    return lost.flatMap(([place, [first, ...changes]]) => {
      if (!used.has(place)) return [];
      const left = changes.filter(({ event }) => event === first!.event || !isUndone(event));
      return [first!, ...left].map(({ update }) => update);
    });
  }

  /** Returns the events that have put back what no text has any more. */
  findNeedless(): string[] {
    if (!this.#kept.size) return [];
    const used = this.#findUsed();
    return [...this.#kept].flatMap(([event, places]) => (places.some((place) => used.has(place)) ? [] : event));
  }

  #findUsed(): Set<string> {
    const { usedStyles, usedLists } = this.document.paragraphs;
    const used = new Set([
      ...Array.from(usedStyles, (id) => STYLES + id),
      ...Array.from(usedLists, (id) => LISTS + id),
    ]);
    // Among them are those that are added here.
    for (const place of used) for (const other of placesIn(this.#find(place) ?? this.#recall(place))) used.add(other);
    return used;
  }

  #find(place: string): Snapshot | undefined {
    const [group, collection, ...id] = place.split("/");
    return valueAt(this.document, [group!, collection!, id.join("/")]) as Snapshot | undefined;
  }

  /** What one that is gone has said itself. */
  #recall(place: string): Snapshot {
    const members = this.#made.get(place)?.map(({ update: [, , path, value] }) => {
      return path.length > 3 ? { [path[3]!]: value } : value;
    });
    return Object.assign({}, ...(members ?? []));
  }
}

/** Where the others are on which a style or a list builds. */
function placesIn({ basedOn, link, abstractNumId }: Snapshot): string[] {
  const styles = [basedOn, link].filter((id) => typeof id === "string").map((id) => STYLES + id);
  return abstractNumId === undefined ? styles : [...styles, LOOKS + abstractNumId];
}
