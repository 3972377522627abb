import { isPlainObject } from "@zorvy/utils";
import {
  type ChangeRevisionNode,
  type DocumentNode,
  type ModelTreeNode,
  ParagraphIdentity,
  type ParagraphStylingProps,
  SectionIdentity,
  type SectionNode,
  type Snapshot,
  TableIdentity,
} from "@zorvy/zizove";
import { groupLabels, propertyLabels, t } from "./propertyLabels.ts";

/**
 * Adds the names of the properties that a formatting change affects. `skipsStyle` omits the style that only marks text
 * as a link.
 */
export function collectChangeLabels(change: ChangeRevisionNode, labels: Set<string>, skipsStyle = false): void {
  const node = change.getTreeNode()!;
  if (TableIdentity.is(node) && node.orignialGrid) labels.add(t("grid"));
  const listLabel = numberingLabelOf(change, node);
  for (const [key, value] of Object.entries(change.diff)) {
    const group = groupLabels[key];
    if (SectionIdentity.is(node) && (key === "pgSz" || key === "pgMar")) addPageLabels(change, node, labels);
    else if (propertyLabels[key]) labels.add(t(propertyLabels[key]));
    for (const name of group ? namesIn(change, key, value) : []) {
      const label = group![name];
      if (key === "rPr" && name === "styleId" && skipsStyle) continue;
      if (key === "pPr" && listLabel && name === "ind") continue;
      if (key === "pPr" && listLabel && name === "numPr") labels.add(listLabel);
      else if ((label === "bold" || label === "italic") && !change.result.rPr?.[name]) labels.add(t(`not_${label}`));
      else if (label) labels.add(t(label));
    }
  }
}

/** If a whole group of properties was removed, returns all names that were in it. */
function namesIn({ base }: ChangeRevisionNode, group: string, value: unknown): string[] {
  return Object.keys(isPlainObject(value) ? value : ((base as Snapshot)[group]?.data() ?? {}));
}

/** Changing the page orientation also swaps the page's sides and margins, so these aren't listed separately. */
function addPageLabels({ diff, result }: ChangeRevisionNode, { pgSz, pgMar }: SectionNode, labels: Set<string>): void {
  const isTurned = isPlainObject(diff.pgSz) && "orient" in diff.pgSz;
  if (isTurned) labels.add(t("diff_pageOrientation"));
  if (diff.pgSz && !(isTurned && result.pgSz.w === pgSz.h && result.pgSz.h === pgSz.w)) labels.add(t("diff_pgSz"));
  const [old, now] = [pgMar, result.pgMar].map(({ top, right, bottom, left }) => [top, right, bottom, left]);
  const areTurned = [1, 3].some((by) => now!.every((margin, side) => margin === old![(side + by) % 4]));
  if (diff.pgMar && !(isTurned && areTurned)) labels.add(t("diff_pgMar"));
}

function numberingLabelOf(change: ChangeRevisionNode, node: ModelTreeNode): string | undefined {
  if (!ParagraphIdentity.is(node)) return undefined;
  const [old, now] = [change.base as Snapshot, change.result].map(({ pPr }) => paragraphNumbering(node, pPr));
  if (!old?.numId) return now?.numId ? t("list_added") : undefined;
  if (!now?.numId) return t("list_removed");
  if (old.numId !== now.numId) return t("list");
  return (old.ilvl ?? 0) === (now.ilvl ?? 0) ? undefined : t("list_level");
}

/**
 * Returns the list that a paragraph is in, given its direct properties. A direct `numId` of 0 means no list, whatever
 * the style defines.
 */
export function paragraphNumbering(
  paragraph: ModelTreeNode,
  { numPr, styleId }: Partial<ParagraphStylingProps> = {},
): { numId?: number; ilvl?: number } | undefined {
  const { numId, ilvl } = numPr ?? {};
  if (numId === 0 || (numId !== undefined && ilvl !== undefined)) return { numId, ilvl };
  const { styles } = paragraph.root as DocumentNode;
  const style = styleId ? styles.getById(styleId) : styles.getDefault("paragraph");
  if (styleId && !style) return undefined;
  const stated = (path: string) => style?.withoutList.getParagraphStyle?.(path) as number | undefined;
  return { numId: numId ?? stated("numPr.numId"), ilvl: ilvl ?? stated("numPr.ilvl") };
}
