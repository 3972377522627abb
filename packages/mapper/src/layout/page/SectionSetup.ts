import { clamp } from "@zorvy/utils";
import {
  type AutofitOptions,
  type DocumentNode,
  type ModelTreeNode,
  type PageNumbering,
  pageKinds,
  type SectionNode,
} from "@zorvy/zizove";
import { readCompatibility } from "../document/Compatibility.ts";

/** Broken files ask for more columns than a page can have, or for paper and margins that leave no room. */
const MOST_COLUMNS = 45;
const LEAST_WIDTH = 16;
/** 200 inches: the longest side that a page of a PDF may have. */
const LONGEST_SIDE = 19_200;

/** A column of a section, from the left margin. */
export interface ColumnPlace {
  readonly x: number;
  readonly width: number;
}

/** The headers or the footers of a section, inherited ones included. */
export type Stories = { readonly [Kind in (typeof pageKinds)[number]]: ModelTreeNode | undefined };

/** What the pages of a section look like: plain values, to see at once whether they have changed. */
export interface SectionSetup {
  readonly width: number;
  readonly height: number;
  /** A negative margin holds whatever the height of the header or footer. */
  readonly top: number;
  readonly bottom: number;
  readonly left: number;
  readonly right: number;
  /** Whether even pages swap `left` and `right`. */
  readonly isMirrored: boolean;
  /** From the edges of the page to the header and the footer. */
  readonly header: number;
  readonly footer: number;
  readonly columns: readonly ColumnPlace[];
  readonly hasSeparators: boolean;
  readonly type: string;
  readonly hasTitlePage: boolean;
  readonly hasEvenPages: boolean;
  readonly verticalAlignment: string;
  readonly autofit: AutofitOptions | undefined;
  readonly numbering: PageNumbering | undefined;
  /** What the painter reads from the section itself. A page is a new one when that changes. */
  readonly looks: readonly unknown[];
  readonly headers: Stories;
  readonly footers: Stories;
}

export function readSectionSetup(section: SectionNode, previous: SectionSetup | undefined): SectionSetup {
  const { w, h } = section.getPgSz();
  const [width, height] = [clamp(w, LEAST_WIDTH, LONGEST_SIDE), clamp(h, LEAST_WIDTH, LONGEST_SIDE)];
  const { top, bottom, left: margin, right, gutter, header, footer } = section.getPgMar();
  const document = section.root as DocumentNode;
  const { mirrorsMargins, hasGutterAtTop } = readCompatibility(document);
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
    looks: [section.background, section.getPgBorders()?.changedAt],
    headers: findStories(section.header, previous?.headers),
    footers: findStories(section.footer, previous?.footers),
  };
}

export function isSameSetup(a: SectionSetup, b: SectionSetup): boolean {
  const toText = ({ headers, footers, ...values }: SectionSetup) => JSON.stringify(values);
  return (
    pageKinds.every((kind) => a.headers[kind] === b.headers[kind] && a.footers[kind] === b.footers[kind]) &&
    toText(a) === toText(b)
  );
}

/** The left margin on the page with a number. */
export function leftMargin({ left, right, isMirrored }: SectionSetup, number: number): number {
  return isMirrored && number % 2 === 0 ? right : left;
}

function findStories(own: SectionNode["header"], inherited: Stories | undefined): Stories {
  const find = (kind: keyof Stories) => own.getByType(kind) ?? inherited?.[kind];
  return { default: find("default"), first: find("first"), even: find("even") };
}

function findColumns(section: SectionNode, width: number): ColumnPlace[] {
  const { num = 1, space, col, equalWidth } = section.getCols();
  if (!equalWidth && col.length > 1) {
    let x = 0;
    return col.slice(0, MOST_COLUMNS).map(({ w = 0, space = 0 }) => {
      const column = { x, width: Math.max(LEAST_WIDTH, w) };
      x += w + space;
      return column;
    });
  }
  const count = clamp(Math.round(num), 1, MOST_COLUMNS);
  const own = Math.max(LEAST_WIDTH, (width - (count - 1) * space) / count);
  return Array.from({ length: count }, (_, index) => ({ x: index * (own + space), width: own }));
}
