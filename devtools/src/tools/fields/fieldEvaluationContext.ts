/*
 * Builds the context from which an instruction takes its page numbers, styles, locale and
 * bookmarks. For page values, an override comes first, then the node's page in the current layout,
 * then the node's own or the default context.
 */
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

/** `start` is the number of the section's first page. */
type CountingStyle = PageNumberStyle & { readonly start?: number };

/** Values that the developer sets for a field's context. The others come from the document. */
export interface FieldContextOverrides {
  readonly locale?: string;
  /**
   * Counted from 1, before the start of an overridden style is applied.
   */
  readonly pageNumber?: number;
  readonly pageNumberStyle?: CountingStyle;
  readonly chapterNumber?: string;
  readonly bookmarks?: Readonly<Record<string, BookmarkPageLookup>>;
}

/** Returns the context for evaluating an instruction at a node, or without one, with the current layout. */
export function fieldEvaluationContext(
  node: ModelTreeNode | undefined,
  { locale, pageNumber, pageNumberStyle, chapterNumber, bookmarks = {} }: FieldContextOverrides = {},
): FieldContext {
  const own = node ? createFieldContext(node) : defaultFieldContext;
  const pages = new PageFinder();
  // A node outside a document tree has no page, so its values come from `own`.
  const page = node?.hasRoot ? pages.pageOf(node) : undefined;
  return {
    ...own,
    getLocale: (evaluation) => locale ?? own.getLocale(evaluation),
    getPageNumber: () => countFrom(pageNumberStyle, pageNumber ?? page?.pageNumber ?? own.getPageNumber()),
    getPageNumberStyle: () => pageNumberStyle ?? page?.pageNumberStyle ?? own.getPageNumberStyle(),
    getChapNumbering: (level) => chapterNumber ?? page?.chapterNumber ?? own.getChapNumbering(level),
    estimatePageNumbers: (nodes) => nodes.map((other) => pages.pageOf(other)),
    resolveBookmarkPage(name) {
      // `Object.hasOwn` keeps names such as "constructor" from matching inherited members.
      const given = Object.hasOwn(bookmarks, name) ? bookmarks[name]! : undefined;
      if (given?.kind === "success")
        return { ...given, pageNumber: countFrom(given.pageNumberStyle, given.pageNumber) };
      // Failures are passed on unchanged, so a developer can simulate them too.
      if (given) return given;
      // Read on each call, so a lookup uses the document that is open then.
      const { document } = fileStore;
      return document ? findBookmarkPage(document, name, pages) : { kind: "layoutUnavailable" };
    },
  };
}

/**
 * Page 3 with a start of 5 gives 7; without a start it stays 3. A start of 0 counts as set.
 */
function countFrom(style: CountingStyle | undefined, page: number): number {
  return page - 1 + (style?.start ?? 1);
}
