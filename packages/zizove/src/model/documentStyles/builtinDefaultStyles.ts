/*
 * Holds the built-in styles as plain data in the form that `buildStyleGraph` takes. The headings,
 * Subtitle and Title share the members of `basedOnNormal`, and the headings come from one function
 * that varies only level and size. Entries refer to each other by id, so removing Normal or
 * NormalTable would make the building of the styles based on them throw.
 */
import { unitRatios } from "@zorvy/utils";
import type { StyleDefinition } from "./buildStyleGraph.ts";

/**
 * One object serves all four sides of NormalTable. TableGrid sets no margins itself and inherits
 * these through `basedOn`.
 */
const cellMargin = { w: 1.76 * unitRatios.pixelsPerMillimeter, type: "dxa" };
const gridLine = { val: "single", sz: 1, color: "#000000" };
/**
 * Without `as const`, `type` would widen to `string` and the entries that spread this object would
 * no longer match `StyleDefinition`.
 */
const basedOnNormal = { type: "paragraph", basedOn: "Normal", next: "Normal", qFormat: true } as const;

/**
 * Outline levels count from 0: `heading(1, 20)` gives the id Heading1, the name "heading 1", size
 * 20 and `outlineLvl` 0.
 */
function heading(level: number, sz: number): StyleDefinition {
  return {
    ...basedOnNormal,
    styleId: `Heading${level}`,
    name: `heading ${level}`,
    semiHidden: false,
    ownStyles: {
      rPr: { sz },
      pPr: { spacing: { beforeAutospacing: true, afterAutospacing: true }, outlineLvl: level - 1 },
    },
  };
}

/** The styles of a new document. A style of the document with the same name replaces the built-in one. */
export const builtinDefaultStyles: readonly StyleDefinition[] = [
  {
    styleId: "Normal",
    name: "Normal",
    type: "paragraph",
    default: true,
    qFormat: true,
    ownStyles: {
      rPr: { rFonts: { ascii: "Arimo", hAnsi: "Arimo" }, sz: 11 },
      pPr: { spacing: { before: 0, after: 0, line: 18.4 } },
    },
  },
  heading(1, 20),
  heading(2, 16),
  heading(3, 14),
  {
    ...basedOnNormal,
    styleId: "Subtitle",
    name: "subtitle",
    ownStyles: { rPr: { sz: 15, color: { color: "808080" } }, pPr: { spacing: { afterAutospacing: true } } },
  },
  {
    ...basedOnNormal,
    styleId: "Title",
    name: "title",
    ownStyles: { rPr: { sz: 26 }, pPr: { spacing: { afterAutospacing: true } } },
  },
  {
    styleId: "Hyperlink",
    name: "Hyperlink",
    type: "character",
    uiPriority: 99,
    semiHidden: true,
    unhideWhenUsed: true,
    ownStyles: { rPr: { color: { color: "#2F69C7" }, u: { val: "single" } } },
  },
  {
    styleId: "NormalTable",
    name: "Normal Table",
    type: "table",
    default: true,
    ownStyles: {
      tblPr: { tblCellMar: { top: cellMargin, bottom: cellMargin, start: cellMargin, end: cellMargin } },
    },
  },
  {
    styleId: "TableGrid",
    name: "Table Grid",
    type: "table",
    basedOn: "NormalTable",
    ownStyles: {
      tblPr: {
        tblBorders: {
          left: gridLine,
          top: gridLine,
          right: gridLine,
          bottom: gridLine,
          insideH: gridLine,
          insideV: gridLine,
        },
      },
    },
  },
];
