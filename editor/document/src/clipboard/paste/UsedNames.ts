import { type DocumentNode, DrawingIds, type ModelTreeNode, nodesBetween, type Snapshot } from "@zorvy/zizove";
import { tagOf, visitElements } from "../rawContent.ts";

const singular = /^(footnoteReference|endnoteReference|sdt)$/;
const innerId = /(^|:)(paraId|textId|anchorId|editId|_id)$/;
/** Marks within raw content have ids that nothing here can renew. */
const innerMark = /^(bookmark(Start|End)|commentRange(Start|End)|commentReference|perm(Start|End))$/;

/** Knows the things of which a file may have only one, as far as they are kept raw: notes, controls, charts, drawings. */
export class UsedNames {
  readonly #drawingIds = new DrawingIds();
  #used: Set<string> | undefined;

  constructor(private readonly document: DocumentNode) {}

  /** Whether the document, as it was when this was first asked, has any of them. */
  hasAny(names: readonly string[]): boolean {
    return names.length > 0 && names.some((name) => (this.#used ??= this.#find()).has(name));
  }

  /** From now on these count as used. */
  take(names: readonly string[]): void {
    for (const name of names) (this.#used ??= this.#find()).add(name);
  }

  /** Makes raw content fit to stand beside its original. */
  renew(raw: unknown): void {
    visitElements(raw, (element, tag) => {
      const stays = (inner: Snapshot) => !(tag === "sdtPr" ? /^id$/ : innerMark).test(tagOf(inner));
      for (const key of Object.keys(element)) {
        if (innerId.test(key) || (tag === "sdtPr" && key === "id")) delete element[key];
        else if (Array.isArray(element[key])) element[key] = element[key].filter(stays);
      }
    });
    this.#drawingIds.renew(raw, this.document);
  }

  #find(): Set<string> {
    const { document } = this;
    const stories: ModelTreeNode[] = [document, ...document.traversableRoots];
    return new Set(stories.flatMap((story) => [...nodesBetween(story.head!, story.tail!)].flatMap(namesIn)));
  }
}

/** What a node or its snapshot has of those things. */
export function namesIn({ unsupported, usedRelationshipIds = [] }: Snapshot): string[] {
  const names: string[] = usedRelationshipIds.map((id: string) => `relationship ${id}`);
  visitElements(unsupported, (element, tag) => {
    if (singular.test(tag)) names.push(`${tag} ${element.id ?? element.sdtPr?.id?.val}`);
  });
  return names;
}
