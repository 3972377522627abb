import type { ParagraphNode, StyleClass } from "@zorvy/zizove";

const LEVEL_STYLE = /^(list (?:bullet|number))(?: ([2-9]))?$/i;

/**
 * Returns the style that moves a list item one level down, or up if `by` is -1, if each level is a separate list with
 * its own style: "List Number", "List Number 2" and so on.
 */
export function findLevelStyle({ styles, root }: ParagraphNode, by: 1 | -1): StyleClass | undefined {
  const style = styles.ownStyles.paragraphStyleClass;
  const [, first, number = "1"] = LEVEL_STYLE.exec(style?.name ?? "") ?? [];
  if (!first || listOf(style) !== styles.numberingId) return undefined;
  const wanted = Number(number) + by;
  const other = root.styles?.find(wanted === 1 ? first : `${first} ${wanted}`, "paragraph");
  return listOf(other) && listOf(other) !== listOf(style) ? other : undefined;
}

function listOf(style: StyleClass | undefined): number | undefined {
  return style?.getParagraphStyle("numPr.numId");
}
