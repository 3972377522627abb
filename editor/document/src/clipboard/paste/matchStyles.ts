import { type DocumentNode, headingLevelOf, type Snapshot, type StyleClass } from "@zorvy/zizove";
import { isSameData } from "../../editing/canJoin.ts";
import { edit } from "../../editing/TrackingSwitch.ts";
import { ensureUniqueStyle } from "../../styles/ensureUniqueStyle.ts";
import { importStyle } from "../../styles/importStyle.ts";
import { NO_OUTLINE_LEVEL, resolveStyle } from "../effectiveProperties.ts";
import type { FragmentSource, ResolvedStyle } from "../Fragment.ts";
import type { PastedLists } from "./PastedLists.ts";

/**
 * Finds the styles of a document that those of another one are there, by their ids, within a command: "" is that of a paragraph which
 * names none. The `wanted` ones are brought in, unless the document uses a style of that name, or has headings: those go together.
 */
export function matchStyles(
  { styles: pasted }: FragmentSource,
  wanted: ReadonlySet<string | undefined>,
  document: DocumentNode,
  lists: PastedLists,
) {
  const isFree = freeNamesIn(document);
  const equivalents = new Map<string, string>();
  const headings = new Set<string | undefined>();
  const missing: string[] = [];
  for (const [id, style] of Object.entries(pasted)) {
    const named = id ? document.styles.find(style.name ?? id, style.type) : undefined;
    const level = headingLevelIn(style);
    const isSame = (named || !id) && looksSame(style, resolveStyle(document, named));
    if (!isSame && style.type === "paragraph" && wanted.has(id) && isFree(named, level !== undefined)) {
      missing.push(id);
      continue;
    }
    const heading = level === undefined ? undefined : headingLike(named, level);
    if (heading) headings.add(heading.styleId);
    const here = heading ?? named;
    if (heading || isSame) equivalents.set(id, here?.styleId ?? "");
    const { numPr } = resolveStyle(document, here);
    if (heading && style.numPr && style.numPr.ilvl === numPr?.ilvl)
      lists.join(style.numPr.numId, document.numbering.getNumById(numPr.numId));
  }
  for (const id of missing) equivalents.set(id, bringIn(id, pasted[id]!, document, lists));
  for (const id of missing) {
    const next = equivalents.get(pasted[id]!.next ?? "");
    if (next) edit().setNodeAsProperty(document, next, ["styles", "collection", equivalents.get(id)!, "next"]);
  }
  return { equivalents, headings };
}

/** Returns whether a pasted style can have its name: nothing in the document is in the style that has it, or builds on that. */
function freeNamesIn({ styles }: DocumentNode): (named: StyleClass | undefined, isHeading: boolean) => boolean {
  const used = new Set<StyleClass>();
  for (const id of styles.usedStyles) {
    for (let style = styles.getById(id); style && !used.has(style); style = style.basedOnStyle) used.add(style);
  }
  const hasHeadings = [...used].some(
    (style) => headingLevelIn(resolveStyle(style.root as DocumentNode, style)) !== undefined,
  );
  return (named, isHeading) => (isHeading ? !hasHeadings : !named || !(used.has(named) || named.default));
}

/** The level of headings in a style, which some files only tell by the name. */
function headingLevelIn({ name = "", pPr: { outlineLvl } }: ResolvedStyle): number | undefined {
  return outlineLvl < NO_OUTLINE_LEVEL ? outlineLvl : headingLevelOf(name);
}

/** The document's style for headings of a level. The one of the same name comes first. */
function headingLike(named: StyleClass | undefined, level: number): StyleClass | undefined {
  return named?.getParagraphStyle("outlineLvl") === level ? named : importStyle("paragraph", `heading ${level + 1}`);
}

export function looksSame(one: ResolvedStyle, other: ResolvedStyle): boolean {
  const lookOf = ({ pPr, rPr, numPr }: ResolvedStyle) => ({ pPr, rPr, ilvl: numPr?.ilvl });
  return isSameData(lookOf(one), lookOf(other));
}

/** Gives the document a style from another one, in the place of that which has its name. Returns its id. */
function bringIn(id: string, style: ResolvedStyle, document: DocumentNode, lists: PastedLists): string {
  const { name = id } = style;
  const type = "paragraph";
  const { styleId } = document.styles.find(name, type) ?? ensureUniqueStyle({ styleId: id, name, type, qFormat: true });
  const outlineLvl = headingLevelIn(style) ?? NO_OUTLINE_LEVEL;
  giveLook(styleId, { ...style, pPr: { ...style.pPr, outlineLvl } }, document, lists);
  return styleId;
}

/** Lets a paragraph style look like one from another document, whatever that builds on. */
export function giveLook(
  styleId: string,
  { numPr, pPr, rPr }: ResolvedStyle,
  document: DocumentNode,
  lists: PastedLists,
): void {
  const plain = resolveStyle(document, undefined);
  const ownStyles: Record<"pPr" | "rPr", Snapshot> = { pPr: {}, rPr: {} };
  inline(ownStyles.pPr, pPr, plain.pPr);
  inline(ownStyles.rPr, rPr, plain.rPr);
  if (numPr) ownStyles.pPr.numPr = { numId: lists.get(numPr.numId), ilvl: numPr.ilvl };
  const path = ["styles", "collection", styleId];
  edit().setNodeAsProperty(document, document.styles.getDefault("paragraph")?.styleId, [...path, "basedOn"]);
  edit().setNodeAsProperty(document, ownStyles, [...path, "ownStyles"]);
  if (numPr) lists.giveLevel(numPr, styleId);
}

/** Adds to a record what a look has otherwise than plain text. */
export function inline(record: Snapshot, look: Snapshot, plain: Snapshot): Snapshot {
  for (const [key, value] of Object.entries(look)) {
    if (value !== undefined && JSON.stringify(value) !== JSON.stringify(plain[key])) record[key] = value;
  }
  return record;
}
