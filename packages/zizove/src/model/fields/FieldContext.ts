import type { ModelRoot } from "../../common/ModelRoot.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { ParagraphOperation, ResultInline } from "./FieldResultContent.ts";

/** What fields calculate with. A truth value is 1 or 0 where a number is needed, a date its milliseconds. */
export type FieldValue = number | string | boolean | Date;

/** How a section writes the numbers of its pages. */
export interface PageNumberStyle {
  /** A numbering format, as in "lowerRoman". */
  readonly fmt: string;
  /** The heading level whose number stands before the page's. */
  readonly chapStyle?: number;
  /** The name of the separator between the two. */
  readonly chapSep?: string;
}

/** A page that references and contents lead to. */
export interface ReferencedPage {
  /** As `nextPageNumber` counts the pages. */
  readonly pageNumber: number;
  readonly pageNumberStyle?: PageNumberStyle;
  readonly chapterNumber?: string;
}

export type BookmarkPageLookup =
  ({ readonly kind: "success" } & ReferencedPage) | { readonly kind: "bookmarkNotFound" | "layoutUnavailable" };

/**
 * What a field can learn about its place and its document. The functions may throw a `FieldNotEvaluatedError`, as when
 * the pages are not laid out yet.
 */
export interface FieldContext {
  /** The language of text that names none. */
  getDefaultLocale(): string;
  /** The language of the text around the field, or the default one of the context given. */
  getLocale(context: FieldContext): string;
  /** The number of the page on which the field stands, as `nextPageNumber` counts the pages. */
  getPageNumber(): number;
  getPageNumberStyle(): PageNumberStyle;
  /** The number of the chapter that the page belongs to, by the level of chapter headings. */
  getChapNumbering(chapStyle: number): string;
  getVariable(name: string): FieldValue | undefined;
  /** Absent where there are no pages. */
  resolveBookmarkPage?(bookmarkName: string): BookmarkPageLookup;

  /** The field itself. What follows is asked for tables of contents. */
  readonly field?: ModelTreeNode;
  /** Nothing while the field stands in none. */
  getDocument?(): ModelRoot | undefined;
  /** The pages on which some nodes stand, as far as they are known. */
  estimatePageNumbers?(nodes: readonly ModelTreeNode[]): readonly (ReferencedPage | undefined)[];
  /** Where the first paragraph of the result comes from, if it isn't the field's own. */
  readonly firstParagraphOperation?: ParagraphOperation;
  /** What a table of contents without entries says. */
  getTocEmptyText?(): readonly ResultInline[];
}

/** Holds for a field that stands alone, on a first page. */
export const defaultFieldContext: FieldContext = {
  getDefaultLocale: () => "ru-RU",
  getLocale: (context) => context.getDefaultLocale(),
  getPageNumber: () => 1,
  getPageNumberStyle: () => ({ fmt: "decimal" }),
  getChapNumbering: () => "",
  getVariable: () => undefined,
};
