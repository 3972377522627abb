import { type ContentFile, relationshipTypes } from "@zorvy/core-contracts";
import type { OOJSON } from "@zorvy/ooxml-transformer";
import type { Task } from "@zorvy/utils";
import { findElements } from "../../elements/findElements.ts";

const partsWithRevisions = new Set<string | undefined>(
  (["header", "footer", "footnotes", "endnotes", "comments", "styles", "numbering"] as const).map(
    (part) => relationshipTypes[part],
  ),
);

/** Assigns the ids of revisions, which must be unique in a file. */
export class RevisionsTransformer {
  readonly #taken = new Set<number>();
  #next = 0;
  /** The names of moves that still have text at both their old and their new position. */
  wholeMoves: ReadonlySet<string> = new Set();

  /** Reserves the ids that other parts of the file use, because unchanged parts keep theirs. */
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

  /** Assigns new ids to the revisions in a copy. */
  *renew(copy: OOJSON): Task<void> {
    for (const revision of yield* findElements(copy, isRevision)) revision["w:id"] = String(this.nextId());
  }

  /** Runs `writing`, which must write the last part. Duplicate ids in unsupported content are replaced. */
  *withUniqueIds(writing: Task<OOJSON>): Task<OOJSON> {
    const seen = new Set(this.#taken);
    const root = yield* writing;
    const revisions = yield* findElements(root, isRevision);
    for (const revision of revisions) {
      this.#taken.add(idOf(revision));
      // The start of a range keeps its id, because the end marker refers to it.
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
