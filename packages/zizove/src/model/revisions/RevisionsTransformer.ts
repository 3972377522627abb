import { type ContentFile, relationshipTypes } from "@zorvy/core-contracts";
import type { OOJSON } from "@zorvy/ooxml-transformer";
import type { Task } from "@zorvy/utils";
import { findElements } from "../../elements/findElements.ts";

const partsWithRevisions = new Set<string | undefined>(
  (["header", "footer", "footnotes", "endnotes", "comments", "styles", "numbering"] as const).map(
    (part) => relationshipTypes[part],
  ),
);

/** Gives out the numbers of tracked changes, of which no two in a file may be the same. */
export class RevisionsTransformer {
  readonly #taken = new Set<number>();
  #next = 0;
  /** The names of the moves that have words in their old and in their new place. */
  wholeMoves: ReadonlySet<string> = new Set();

  /** Keeps clear of the numbers in the other parts of the file: what isn't written anew stays as it is. */
  *prepare({ relationships }: ContentFile): Task<void> {
    for (const { Id, Type } of relationships?.children ?? []) {
      const part = partsWithRevisions.has(Type) ? relationships!.targets.get(Id!) : undefined;
      const root = part?.isOOXMLFile() ? yield* part.deserializeDeferred() : undefined;
      for (const revision of root ? yield* findElements(root, isRevision) : []) this.#taken.add(idOf(revision));
    }
  }

  nextId(): number {
    while (this.#taken.has(this.#next)) this.#next++;
    this.#taken.add(this.#next);
    return this.#next;
  }

  /** Gives the tracked changes in a copy numbers of their own. */
  *renew(copy: OOJSON): Task<void> {
    for (const revision of yield* findElements(copy, isRevision)) revision["w:id"] = String(this.nextId());
  }

  /** Writes the last part. Content that was kept raw comes with its own numbers, and gets new ones where they recur. */
  *withUniqueIds(writing: Task<OOJSON>): Task<OOJSON> {
    const seen = new Set(this.#taken);
    const root = yield* writing;
    const revisions = yield* findElements(root, isRevision);
    for (const revision of revisions) {
      this.#taken.add(idOf(revision));
      // The end of a range names the same number, so its start keeps it.
      if (isRangeStart(revision)) seen.add(idOf(revision));
    }
    for (const revision of revisions) {
      if (seen.has(idOf(revision)) && !isRangeStart(revision)) revision["w:id"] = String(this.nextId());
      seen.add(idOf(revision));
    }
    return root;
  }
}

function isRevision(element: OOJSON): boolean {
  if (element["w:id"] === undefined) return false;
  return element["w:author"] === undefined ? element.t_.endsWith("Change") : element.t_ !== "w:comment";
}

function isRangeStart({ t_ }: OOJSON): boolean {
  return t_.endsWith("RangeStart");
}

function idOf(revision: OOJSON): number {
  return Number(revision["w:id"]);
}
