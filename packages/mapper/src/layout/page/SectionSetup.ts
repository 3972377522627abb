import type { SectionNode } from "@zorvy/zizove";

/** A column of a section, from the left margin. */
export interface ColumnPlace {
  readonly x: number;
  readonly width: number;
}

/** What the pages of a section look like: plain values, to see at once whether they have changed. */
export interface SectionSetup {
  readonly width: number;
  readonly height: number;
  readonly top: number;
  readonly bottom: number;
  readonly left: number;
  readonly right: number;
  /** From the edges of the page to the header and the footer. */
  readonly header: number;
  readonly footer: number;
  readonly columns: readonly ColumnPlace[];
  readonly hasSeparators: boolean;
  readonly type: string;
  readonly titlePage: boolean;
  readonly verticalAlignment: string;
  readonly firstNumber: number | undefined;
  /** The ids of all headers and footers that the section shows, inherited ones included. */
  readonly stories: readonly (string | undefined)[];
}

export function readSectionSetup(section: SectionNode): SectionSetup {
  const { w: width, h: height } = section.getPgSz();
  const margins = section.getPgMar();
  const left = margins.left + margins.gutter;
  const { right } = margins;
  return {
    width,
    height,
    top: margins.top,
    bottom: margins.bottom,
    left,
    right,
    header: margins.header,
    footer: margins.footer,
    columns: findColumns(section, width - left - right),
    hasSeparators: section.getCols().sep,
    type: section.getType(),
    titlePage: section.titlePg,
    verticalAlignment: section.vAlign,
    firstNumber: section.pgNumType?.start,
    stories: (["default", "first", "even"] as const).flatMap((page) => [
      section.getEffectiveHeaderFooterOwner("header", page)?.header[`${page}Id`],
      section.getEffectiveHeaderFooterOwner("footer", page)?.footer[`${page}Id`],
    ]),
  };
}

function findColumns(section: SectionNode, width: number): ColumnPlace[] {
  const { num = 1, space, col, equalWidth } = section.getCols();
  if (!equalWidth && col.length > 1) {
    let x = 0;
    return col.map(({ w = 0, space = 0 }) => {
      const column = { x, width: w };
      x += w + space;
      return column;
    });
  }
  const own = (width - (num - 1) * space) / num;
  return Array.from({ length: num }, (_, index) => ({ x: index * (own + space), width: own }));
}
