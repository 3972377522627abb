import { findBookmarkPage, PageFinder } from "@zorvy/document-editor/diagnostics";
import { fileStore } from "@zorvy/document-editor/view";
import {
  type BookmarkPageLookup,
  createFieldContext,
  defaultFieldContext,
  type FieldContext,
  type ModelTreeNode,
  type PageNumberStyle,
} from "@zorvy/zizove";

/** What a developer says about a field's surroundings. The document tells the rest. */
export interface FieldContextOverrides {
  readonly locale?: string;
  readonly pageNumber?: number;
  readonly pageNumberStyle?: PageNumberStyle;
  readonly chapterNumber?: string;
  readonly bookmarks?: Readonly<Record<string, BookmarkPageLookup>>;
}

/** Lets an instruction be evaluated at any node, or at none, with the pages as they are now. */
export function fieldEvaluationContext(
  node: ModelTreeNode | undefined,
  { locale, pageNumber, pageNumberStyle, chapterNumber, bookmarks = {} }: FieldContextOverrides = {},
): FieldContext {
  const own = node ? createFieldContext(node) : defaultFieldContext;
  const pages = new PageFinder();
  const page = node?.hasRoot ? pages.pageOf(node) : undefined;
  return {
    ...own,
    getLocale: () => locale ?? own.getLocale(),
    getPageNumber: () => pageNumber ?? page?.pageNumber ?? own.getPageNumber(),
    getPageNumberStyle: () => pageNumberStyle ?? page?.pageNumberStyle ?? own.getPageNumberStyle(),
    getChapNumbering: (level) => chapterNumber ?? page?.chapterNumber ?? own.getChapNumbering(level),
    estimatePageNumbers: (nodes) => nodes.map((other) => pages.pageOf(other)),
    resolveBookmarkPage(name) {
      if (Object.hasOwn(bookmarks, name)) return bookmarks[name]!;
      const { document } = fileStore;
      return document ? findBookmarkPage(document, name, pages) : { kind: "layoutUnavailable" };
    },
  };
}
