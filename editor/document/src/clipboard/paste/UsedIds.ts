import { type DocumentNode, DrawingIds, type ModelTreeNode, nodesBetween, type Snapshot } from "@zorvy/zizove";
import { localNameOf, visitElements } from "../rawContent.ts";

const innerId = /(^|:)(paraId|textId|anchorId|editId|_id)$/;
/** Matches markers within raw content. They are removed, because their ids can't be renewed. */
const innerMark = /^(bookmark(Start|End)|commentRange(Start|End)|commentReference|perm(Start|End))$/;

/** Matches generated shape ids in old drawings, which embedded objects use to refer to their drawing. */
const shapeId = /^_x0000_[is]\d+$/;

/** Keeps track of the ids of content controls and drawings in a document, which must be unique. */
export class UsedIds {
  readonly #drawingIds = new DrawingIds();
  #used: Set<string> | undefined;

  constructor(private readonly document: DocumentNode) {}

  /** Whether the document contained any of these ids at the time of the first call. */
  hasAny(names: readonly string[]): boolean {
    return names.length > 0 && names.some((name) => (this.#used ??= this.#find()).has(name));
  }

  /** Marks ids as used. */
  take(names: readonly string[]): void {
    for (const name of names) (this.#used ??= this.#find()).add(name);
  }

  /** Gives copied raw content new ids, so that it can be next to its original. */
  renew(raw: unknown): void {
    const shapeIds = new Map<string, string>();
    visitElements(raw, (element, tag) => {
      // If an old drawing has two ids, the first is only a name.
      const dropsId = tag === "sdtPr" || (("spid" in element || "o:spid" in element) && !shapeId.test(element.id));
      const stays = (inner: Snapshot) => !(tag === "sdtPr" ? /^id$/ : innerMark).test(localNameOf(inner));
      for (const key of Object.keys(element)) {
        if (innerId.test(key) || (dropsId && key === "id")) delete element[key];
        else if (Array.isArray(element[key])) element[key] = element[key].filter(stays);
        else if (shapeId.test(element[key])) {
          const id = element[key];
          const [number] = crypto.getRandomValues(new Uint32Array(1));
          if (!shapeIds.has(id)) shapeIds.set(id, id.replace(/\d+$/, String(number! >>> 8)));
          element[key] = shapeIds.get(id);
        }
      }
    });
    this.#drawingIds.renew(raw, this.document);
  }

  #find(): Set<string> {
    const { document } = this;
    const stories: ModelTreeNode[] = [document, ...document.traversableRoots];
    return new Set(stories.flatMap((story) => [...nodesBetween(story.head!, story.tail!)].flatMap(controlIdsIn)));
  }
}

/** Returns the ids of the content controls in a node or its snapshot. */
export function controlIdsIn({ unsupported }: Snapshot): string[] {
  const names: string[] = [];
  visitElements(unsupported, (element, tag) => {
    if (tag === "sdt") names.push(String(element.id ?? element.sdtPr?.id?.val));
  });
  return names;
}
