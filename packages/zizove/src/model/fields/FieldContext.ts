import type { ModelRoot } from "../../common/ModelRoot.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { ParagraphOperation, ResultInline } from "./FieldResultContent.ts";

/** A value in a calculation. As numbers, booleans are 1 or 0, and dates are milliseconds. */
export type FieldValue = number | string | boolean | Date;

/** The format of the page numbers in a section. */
export interface PageNumberStyle {
  /** A number format such as "lowerRoman". */
  readonly fmt: string;
  /** The heading level whose number precedes the page number. */
  readonly chapStyle?: number;
  /** The name of the separator between the chapter number and the page number. */
  readonly chapSep?: string;
}

/** A page that a cross-reference or table of contents refers to. */
export interface ReferencedPage {
  /** The page number according to `nextPageNumber`. */
  readonly pageNumber: number;
  readonly pageNumberStyle?: PageNumberStyle;
  readonly chapterNumber?: string;
}

export type BookmarkPageLookup =
  ({ readonly kind: "success" } & ReferencedPage) | { readonly kind: "bookmarkNotFound" | "layoutUnavailable" };

/**
 * Gives a field access to its position and its document. The functions may throw a `FieldNotEvaluatedError`, for
 * example if the pages haven't been laid out yet.
 */
export interface FieldContext {
  /** Returns the language for text without one. */
  getDefaultLocale(): string;
  /** Returns the language of the text around the field, or the default of `context`. */
  getLocale(context: FieldContext): string;
  /** Returns the number of the page with the field, according to `nextPageNumber`. */
  getPageNumber(): number;
  getPageNumberStyle(): PageNumberStyle;
  /** Returns the number of the chapter that contains the page. `chapStyle` is the level of chapter headings. */
  getChapNumbering(chapStyle: number): string;
  getVariable(name: string): FieldValue | undefined;
  /** `undefined` if there is no layout. */
  resolveBookmarkPage?(bookmarkName: string): BookmarkPageLookup;

  /** The field itself. This and the following members are used for tables of contents. */
  readonly field?: ModelTreeNode;
  /** Returns `undefined` if the field isn't part of a document. */
  getDocument?(): ModelRoot | undefined;
  /** Returns the pages with these nodes, or `undefined` for nodes whose page isn't known. */
  estimatePageNumbers?(nodes: readonly ModelTreeNode[]): readonly (ReferencedPage | undefined)[];
  /** How to create the first paragraph of the result. By default, the paragraph of the field is reused. */
  readonly firstParagraphOperation?: ParagraphOperation;
  /** Returns the text for a table of contents without entries. */
  getTocEmptyText?(): readonly ResultInline[];
}

/** The context for a field outside a document. */
export const defaultFieldContext: FieldContext = {
  getDefaultLocale: () => "ru-RU",
  getLocale: (context) => context.getDefaultLocale(),
  getPageNumber: () => 1,
  getPageNumberStyle: () => ({ fmt: "decimal" }),
  getChapNumbering: () => "",
  getVariable: () => undefined,
};
