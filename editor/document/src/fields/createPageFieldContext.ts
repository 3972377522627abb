import { type PageLayout, projectCursor } from "@zorvy/mapper";
import {
  type BookmarkPageLookup,
  type DocumentNode,
  type FieldContext,
  FieldNotEvaluatedError,
  findAncestor,
  type ModelTreeNode,
  pageNumberStyleOf,
  type ReferencedPage,
  SectionIdentity,
} from "@zorvy/zizove";
import { documentOutline, outlineIndexAt } from "../outline/DocumentOutline.ts";
import { firstVisibleNodeFrom } from "../outline/navigation.ts";
import type { OutlineItem } from "../outline/OutlineItem.ts";
import { cursorBefore } from "../positions/positions.ts";
import { documentView } from "../view/DocumentView.ts";

/** The page information that fields need. */
export interface PageLookup {
  /** Whether the pages display the document as it was when the command began. */
  readonly isReady: boolean;
  pageOf(node: ModelTreeNode): ReferencedPage | undefined;
}

/** Finds the pages of nodes in the present layout. A command uses one instance for all its fields. */
export class PageFinder implements PageLookup {
  readonly isReady = documentView.builder?.state === "complete";
  readonly #pages: readonly PageLayout[] = documentView.builder?.pages ?? [];
  #outline: readonly OutlineItem[] | undefined;
  /** The index of the last page found. Most fields are evaluated in document order. */
  #near = 0;

  pageOf(node: ModelTreeNode): ReferencedPage | undefined {
    const position = firstVisibleNodeFrom(node);
    const page = projectCursor(this.#pages, cursorBefore(position), this.#near)?.page;
    if (!page || page.section.destroyed) return undefined;
    this.#near = this.#pages.indexOf(page);
    const pageNumberStyle = pageNumberStyleOf(page.section);
    const { chapStyle } = pageNumberStyle;
    const chapterNumber = chapStyle === undefined ? undefined : this.#findChapterNumber(position, chapStyle);
    return { pageNumber: page.number, pageNumberStyle, chapterNumber };
  }

  /**
   * Returns the number of the last heading above a node, in the same section, that is on the chapter level or else the
   * next higher one.
   */
  #findChapterNumber(node: ModelTreeNode, chapterLevel: number): string | undefined {
    if (node.hasLocalRoot) return undefined;
    const outline = (this.#outline ??= documentOutline.outlineList);
    const sectionOf = (part: ModelTreeNode) => findAncestor(part, SectionIdentity.is);
    const above = outline
      .slice(0, outlineIndexAt(outline, node) + 1)
      .filter(({ heading }) => sectionOf(heading) === sectionOf(node));
    for (let level = chapterLevel; level > 0; level--) {
      const number = above.findLast(({ lvl }) => lvl === level)?.heading.numberingNode?.getChapterNumber(level);
      if (number) return number;
    }
    return undefined;
  }
}

/**
 * Returns the field context with information from the pages. While the layout is incomplete, only tables of contents
 * are evaluated with it.
 */
export function createPageFieldContext(field: ModelTreeNode, pages: PageLookup): Partial<FieldContext> {
  let own: ReferencedPage | undefined;
  const ownPage = () => (own ??= resolvePageLayout(field, pages));
  return {
    getPageNumber: () => ownPage().pageNumber,
    getPageNumberStyle: () => ownPage().pageNumberStyle!,
    getChapNumbering: () => ownPage().chapterNumber ?? "",
    estimatePageNumbers: (nodes) => nodes.map((node) => pages.pageOf(node)),
    resolveBookmarkPage: (name) => findBookmarkPage(field.root as DocumentNode, name, pages),
  };
}

export function findBookmarkPage(document: DocumentNode, name: string, pages: PageLookup): BookmarkPageLookup {
  const bookmark = document.bookmarks.getByName(name);
  if (!bookmark) return { kind: "bookmarkNotFound" };
  const page = pages.isReady ? pages.pageOf(bookmark) : undefined;
  return page ? { kind: "success", ...page } : { kind: "layoutUnavailable" };
}

function resolvePageLayout(node: ModelTreeNode, pages: PageLookup): ReferencedPage {
  const page = pages.isReady ? pages.pageOf(node) : undefined;
  if (page) return page;
  const [message, layoutState] = pages.isReady
    ? ["Page projection is unavailable", "projectionUnavailable"]
    : ["Page layout is being built", "building"];
  throw new FieldNotEvaluatedError("layoutUnavailable", message, { additional: { layoutState } });
}
