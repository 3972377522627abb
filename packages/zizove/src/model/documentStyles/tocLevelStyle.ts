import type { StyleDefinition } from "./buildStyleGraph.ts";

/** The style for the entries of a level (1 to 9) in tables of contents, which a document gets until it has its own. */
export function getTocLevelStyle(level: number): StyleDefinition {
  const pPr = { spacing: { before: 0, after: 0, line: 21 } };
  return {
    styleId: `TOC${level}`,
    name: `toc ${level}`,
    type: "paragraph",
    basedOn: "Normal",
    next: "Normal",
    autoRedefine: true,
    uiPriority: 39,
    unhideWhenUsed: true,
    ownStyles: level === 1 ? { pPr, rPr: { b: true } } : { pPr: { ...pPr, ind: { start: 24 * (level - 1) } } },
  };
}
