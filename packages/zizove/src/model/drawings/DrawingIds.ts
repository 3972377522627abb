import { anyOfIdentities } from "../../common/Identity.ts";
import { PictureKind, UnsupportedRunChildIdentity, UnsupportedTreeIdentity } from "../../common/identities.ts";
import type { ModelRoot } from "../../common/ModelRoot.ts";
import { nodesBetween } from "../../common/walk.ts";

const DrawingHolderKind = anyOfIdentities(PictureKind, UnsupportedRunChildIdentity, UnsupportedTreeIdentity);

/** The greatest number that all readers of files take for an id. */
const largestId = 2 ** 31 - 1;

/** Gives ids to the drawings that a file doesn't know yet, beside those that its other drawings have. For one document. */
export class DrawingIds {
  #used: Set<number> | undefined;
  #last = 0;

  next(document: ModelRoot): number {
    if (!this.#used) {
      this.#used = findDrawingIds(document);
      for (const id of this.#used) this.#last = Math.max(this.#last, id);
    }
    do this.#last = this.#last < largestId ? this.#last + 1 : 1;
    while (this.#used.has(this.#last));
    return this.#last;
  }
}

function findDrawingIds(document: ModelRoot): Set<number> {
  const ids = new Set<number>();
  for (const root of document.localRoots ?? [document]) {
    for (const node of nodesBetween(root.head!, root.tail!)) {
      if (!DrawingHolderKind.is(node)) continue;
      collectIds(node.unsupported, "", ids);
      if (PictureKind.is(node)) collectIds(node.drawing?.unsupported, "", ids);
    }
  }
  return ids;
}

/** Finds the names of drawings in elements that are kept as they came, at any depth. */
function collectIds(value: unknown, key: string, ids: Set<number>): void {
  if (typeof value !== "object" || value === null) return;
  if (Array.isArray(value)) {
    for (const item of value) collectIds(item, key, ids);
    return;
  }
  const element = value as Record<string, unknown>;
  const tag = String(element.__tag ?? element.t_ ?? key);
  const id = /(^|:)(docPr|cNvPr)$/.test(tag) ? Number(element.id) : 0;
  if (id > 0 && id <= largestId) ids.add(id);
  for (const name in element) collectIds(element[name], name, ids);
}
