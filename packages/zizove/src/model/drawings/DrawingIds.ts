import { anyOfIdentities } from "../../common/Identity.ts";
import { PictureKind, UnsupportedRunChildIdentity, UnsupportedTreeIdentity } from "../../common/identities.ts";
import type { ModelRoot } from "../../common/ModelRoot.ts";
import { nodesBetween } from "../../common/walk.ts";

const DrawingHolderKind = anyOfIdentities(PictureKind, UnsupportedRunChildIdentity, UnsupportedTreeIdentity);

/** The highest id that all programs accept. */
const largestId = 2 ** 31 - 1;

/** Allocates ids for new drawings of a document that differ from all existing ones. */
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

  /**
   * Gives new ids to the drawings in unsupported content. Alternative versions of the same drawing keep a common id.
   */
  renew(raw: unknown, document: ModelRoot): void {
    const renewed = new Map<string, number>();
    visitNames(raw, "", (element, tag, id) => {
      const key = `${tag} ${id}`;
      if (!renewed.has(key)) renewed.set(key, this.next(document));
      element.id = typeof element.id === "string" ? String(renewed.get(key)) : renewed.get(key);
    });
  }
}

function findDrawingIds(document: ModelRoot): Set<number> {
  const ids = new Set<number>();
  const collect = (_: unknown, __: string, id: number) => void (id <= largestId && ids.add(id));
  for (const root of document.localRoots ?? [document]) {
    for (const node of nodesBetween(root.head!, root.tail!)) {
      if (!DrawingHolderKind.is(node)) continue;
      visitNames(node.unsupported, "", collect);
      if (PictureKind.is(node)) visitNames(node.drawing?.unsupported, "", collect);
    }
  }
  return ids;
}

/** Calls `visit` for every element with a drawing id in unsupported content, at any depth. */
function visitNames(
  value: unknown,
  key: string,
  visit: (element: Record<string, unknown>, tag: string, id: number) => void,
): void {
  if (typeof value !== "object" || value === null) return;
  if (Array.isArray(value)) {
    for (const item of value) visitNames(item, key, visit);
    return;
  }
  const element = value as Record<string, unknown>;
  const tag = String(element.__tag ?? element.t_ ?? key).replace(/.*:/, "");
  const id = /^(docPr|cNvPr)$/.test(tag) ? Number(element.id) : Number.NaN;
  if (id >= 0) visit(element, tag, id);
  for (const name in element) visitNames(element[name], name, visit);
}
