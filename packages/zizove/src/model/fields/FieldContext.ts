/** What fields calculate with. A truth value is 1 or 0 where a number is needed, a date its milliseconds. */
export type FieldValue = number | string | boolean | Date;

/** How a section numbers its pages. */
export interface PageNumberStyle {
  /** A numbering format, as in "lowerRoman". */
  readonly fmt: string;
  /** The number of the section's first page. */
  readonly start?: number;
  /** The heading level whose number stands before the page's. */
  readonly chapStyle?: number;
  /** The name of the separator between the two. */
  readonly chapSep?: string;
}

export type BookmarkPageLookup =
  | {
      readonly kind: "success";
      /** The page's place in its section, from 1. */
      readonly pageNumber: number;
      readonly pageNumberStyle?: PageNumberStyle;
      readonly chapterNumber?: string;
    }
  | { readonly kind: "bookmarkNotFound" | "layoutUnavailable" };

/**
 * What a field can learn about its place and its document. The functions may throw a `FieldNotEvaluatedError`, as when
 * the pages are not laid out yet.
 */
export interface FieldContext {
  /** The language of the text around the field. */
  getLocale(): string;
  /** The page's place in its section, from 1. */
  getPageNumber(): number;
  getPageNumberStyle(): PageNumberStyle;
  /** The number of the chapter that the page belongs to, by the level of chapter headings. */
  getChapNumbering(chapStyle: number): string;
  getVariable(name: string): FieldValue | undefined;
  /** Absent where there are no pages. */
  resolveBookmarkPage?(bookmarkName: string): BookmarkPageLookup;
}

/** Holds for a field that stands alone, on a first page. */
export const defaultFieldContext: FieldContext = {
  getLocale: () => "ru-RU",
  getPageNumber: () => 1,
  getPageNumberStyle: () => ({ fmt: "decimal", start: 1 }),
  getChapNumbering: () => "",
  getVariable: () => undefined,
};
