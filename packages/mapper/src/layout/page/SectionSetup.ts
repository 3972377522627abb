import { clamp } from "@zorvy/utils";
import {
  type AutofitOptions,
  type DocumentNode,
  type ModelTreeNode,
  type PageNumbering,
  pageKinds,
  type SectionNode,
} from "@zorvy/zizove";
import { readCompatibilityRules } from "../document/CompatibilityRules.ts";

/** Limits for corrupt files with too many columns, or with margins that leave no space. */
const MAX_COLUMNS = 45;
const MIN_TEXT_WIDTH = 16;
/** Maximum length of a page side in pixels: 200 inches, the limit in PDF files. */
const MAX_PAGE_SIDE = 19_200;

/** A column of a section, relative to the left margin. */
export interface ColumnPosition {
  readonly x: number;
  readonly width: number;
}

/** The headers or the footers of a section, including inherited ones. */
export type HeaderFooterSet = { readonly [Kind in (typeof pageKinds)[number]]: ModelTreeNode | undefined };

/** The page settings of a section as plain values, which can be compared quickly. */
export interface SectionSetup {
  readonly width: number;
  readonly height: number;
  /** A negative margin doesn't adapt to the height of the header or footer. */
  readonly top: number;
  readonly bottom: number;
  readonly left: number;
  readonly right: number;
  /** Whether even pages swap `left` and `right`. */
  readonly isMirrored: boolean;
  /** The distances from the edges of the page to the header and the footer. */
  readonly header: number;
  readonly footer: number;
  readonly columns: readonly ColumnPosition[];
  readonly hasSeparators: boolean;
  readonly type: string;
  readonly hasTitlePage: boolean;
  readonly hasEvenPages: boolean;
  readonly verticalAlignment: string;
  readonly autofit: AutofitOptions | undefined;
  readonly numbering: PageNumbering | undefined;
  /** Values that painting reads directly from the section. A page is replaced if they change. */
  readonly appearance: readonly unknown[];
  readonly headers: HeaderFooterSet;
  readonly footers: HeaderFooterSet;
}

export function readSectionSetup(section: SectionNode, previous: SectionSetup | undefined): SectionSetup {
  const { w, h } = section.getPgSz();
  const [width, height] = [clamp(w, MIN_TEXT_WIDTH, MAX_PAGE_SIDE), clamp(h, MIN_TEXT_WIDTH, MAX_PAGE_SIDE)];
  const { top, bottom, left: margin, right, gutter, header, footer } = section.getPgMar();
  const document = section.root as DocumentNode;
  const { mirrorsMargins, hasGutterAtTop } = readCompatibilityRules(document);
  const left = margin + (hasGutterAtTop ? 0 : gutter);
  return {
    width,
    height,
    top: top + (hasGutterAtTop && top >= 0 ? gutter : 0),
    bottom,
    left,
    right,
    isMirrored: mirrorsMargins,
    header,
    footer,
    columns: findColumns(section, width - left - right),
    hasSeparators: section.getCols().sep,
    type: section.getType(),
    hasTitlePage: section.getTitlePg(),
    hasEvenPages: document.settings.evenAndOddHeaders === true,
    verticalAlignment: section.getVAlign(),
    autofit: section.autofit && { ...section.autofit },
    numbering: section.getPgNumType(),
    appearance: [section.background, section.getPgBorders()?.changedAt],
    headers: findStories(section.header, previous?.headers),
    footers: findStories(section.footer, previous?.footers),
  };
}

export function isSameSectionSetup(a: SectionSetup, b: SectionSetup): boolean {
  const toText = ({ headers, footers, ...values }: SectionSetup) => JSON.stringify(values);
  return (
    pageKinds.every((kind) => a.headers[kind] === b.headers[kind] && a.footers[kind] === b.footers[kind]) &&
    toText(a) === toText(b)
  );
}

export function leftMarginOfPage({ left, right, isMirrored }: SectionSetup, number: number): number {
  return isMirrored && number % 2 === 0 ? right : left;
}

function findStories(own: SectionNode["header"], inherited: HeaderFooterSet | undefined): HeaderFooterSet {
  const find = (kind: keyof HeaderFooterSet) => own.getByType(kind) ?? inherited?.[kind];
  return { default: find("default"), first: find("first"), even: find("even") };
}

function findColumns(section: SectionNode, width: number): ColumnPosition[] {
  const { num = 1, space, col, equalWidth } = section.getCols();
  if (!equalWidth && col.length > 1) {
    let x = 0;
    return col.slice(0, MAX_COLUMNS).map(({ w = 0, space = 0 }) => {
      const column = { x, width: Math.max(MIN_TEXT_WIDTH, w) };
      x += w + space;
      return column;
    });
  }
  const count = clamp(Math.round(num), 1, MAX_COLUMNS);
  const own = Math.max(MIN_TEXT_WIDTH, (width - (count - 1) * space) / count);
  return Array.from({ length: count }, (_, index) => ({ x: index * (own + space), width: own }));
}
