import type { ParagraphNode, StyleClass } from "@zorvy/zizove";

const LEVEL_STYLE = /^(list (?:bullet|number))(?: ([2-9]))?$/i;

/**
 * The style that takes a list item one level deeper, or with -1 one up, where each level is a list of its own that
 * comes with its style: "List Number", "List Number 2" and so on.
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
