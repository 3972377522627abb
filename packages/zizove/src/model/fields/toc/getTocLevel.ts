import type { ParagraphNode } from "../../paragraphs/ParagraphNode.ts";
import type { TocOptions } from "./readTocOptions.ts";

/** Returns the level of a paragraph in a table of contents, starting at 1, or `undefined` if it isn't listed. */
export function getTocLevel(paragraph: ParagraphNode, options: TocOptions): number | undefined {
  const { styleId } = paragraph;
  const style = paragraph.root.styles?.getById(styleId);
  const styleName = style?.name ?? styleId ?? "";
  const styleLevel = options.styleLevels.get(styleName.toLowerCase());
  if (styleLevel) return styleLevel;

  let outlineLevel = options.useOutlineLevel ? paragraph.outlineLvl : undefined;
  if (outlineLevel === undefined && options.useHeadingStyles) {
    outlineLevel = style?.getParagraphStyle("outlineLvl") ?? headingLevelOf(styleId ?? styleName);
  }
  if (outlineLevel === undefined) return undefined;
  const [from, to] = options.headingLevels;
  const level = outlineLevel + 1;
  return level >= from && level <= to ? level : undefined;
}

/** Returns the outline level that a heading style has even if the document doesn't define it. */
export function headingLevelOf(style: string): number | undefined {
  const level = /^\s*heading\s*([1-9])\s*$/i.exec(style)?.[1];
  return level ? Number(level) - 1 : undefined;
}
