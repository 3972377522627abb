import { isPlainObject } from "@zorvy/utils";
import { type DocumentNode, headingLevelOf, type Snapshot, StyleClass } from "@zorvy/zizove";
import { commandManager } from "../../editing/CommandManager.ts";
import { isSameData } from "../../editing/canJoinTexts.ts";
import { edit } from "../../editing/TrackingSwitch.ts";
import { mergeFonts } from "../../formatting/FontStyle.ts";
import { normalizeData, toData } from "../../instructions/snapshots.ts";
import { ensureUniqueStyle } from "../../styles/ensureUniqueStyle.ts";
import { defaultLanguage, resolveStyle } from "../effectiveProperties.ts";
import {
  ensureOwnProps,
  type FragmentSource,
  isParagraph,
  isTable,
  type ResolvedStyle,
  withDescendants,
} from "../Fragment.ts";
import { renameRawStyles, renameStylesIn } from "../rawContent.ts";
import type { PastedLists } from "./PastedLists.ts";

/**
 * Preserves the appearance of nodes from another document, within a command. They keep a style if the document has one
 * with the same name and formatting; otherwise its formatting becomes direct. Only the styles of tables and text boxes
 * are copied.
 */
export function reconcilePastedStyles(
  blocks: Snapshot[],
  source: FragmentSource,
  document: DocumentNode,
  lists: PastedLists,
): void {
  const plain = resolveStyle(document, undefined);
  const language = source.language === defaultLanguage(document) ? undefined : source.language;
  const equivalents = findEquivalents(source, document);
  /** Returns whether the record has kept its style. A style that the source document lacks counts as none. */
  const keepStyle = (record: Snapshot) => {
    const id = equivalents.get(record.styleId in source.styles ? record.styleId : "");
    record.styleId = id || undefined;
    return id !== undefined;
  };

  for (const node of withDescendants(blocks)) {
    if (isTable(node)) {
      const tblPr = ensureOwnProps(node, "tblPr");
      tblPr.styleId = importTableStyle(tblPr.styleId, source, document);
    }
    if (!isParagraph(node) || node.look === undefined) continue;
    const [pPr, formatting] = [ensureOwnProps(node, "pPr"), source.looks[node.look]!];
    const styled = source.styles[pPr.styleId ?? ""] ?? plain;
    const hasStyle = keepStyle(pPr);
    const base = hasStyle ? styled : plain;
    addDirectFormatting(pPr, { ...formatting, numPr: undefined }, base.pPr);
    // Other applications may apply the setting of a paragraph above if spacing comes without it.
    if (!hasStyle && pPr.spacing) pPr.contextualSpacing ??= formatting.contextualSpacing;
    // Some files define the level of headings only by the name of their style.
    if (!hasStyle) pPr.outlineLvl ??= headingLevelOf(styled.name ?? "");
    // A style that is kept numbers its paragraphs as it does in this document.
    if (!hasStyle || pPr.numPr) pPr.numPr = formatting.numPr ? { ...formatting.numPr } : pPr.numPr && { numId: 0 };
    for (const run of [...node.children, node.tail]) {
      if (run.look === undefined && !run.styles) continue;
      const [rPr, shown] = [ensureOwnProps(run, "rPr"), source.looks[run.look]];
      const isStyled = rPr.styleId === undefined || keepStyle(rPr);
      if (!shown) continue;
      if (language) rPr.lang ??= language;
      // The themes of the documents may differ.
      for (const key of ["rFonts", "color", "u"]) if (hasTheme(rPr[key])) setProperty(rPr, key, shown[key]);
      if (!hasStyle || !isStyled) addDirectFormatting(rPr, shown, base.rPr);
      else if (!rPr.styleId) Object.assign(rPr, addDirectFormatting({}, shown, base.rPr), { ...rPr });
    }
  }
  const styleFor = (id: string) => importDefinition(id, source, document);
  // The size of a shape fits its text, so that must keep its formatting.
  const styleInShape = (id: string) =>
    source.styles[id]?.type === "paragraph" ? findOrCreateStyle(id, source.styles[id], document, lists) : styleFor(id);
  for (const node of withDescendants(blocks)) {
    removeThemeReferences(node.styles);
    renameRawStyles(node, node.figure ? styleInShape : styleFor);
  }
}

/**
 * Returns the ids of the document's styles with the same name and formatting as those of the source, by the ids there.
 * "" represents the absence of a style.
 */
function findEquivalents({ styles }: FragmentSource, document: DocumentNode): Map<string, string> {
  const equivalents = new Map<string, string>();
  for (const [id, style] of Object.entries(styles)) {
    const named = id ? document.styles.find(style.name ?? id, style.type) : undefined;
    if ((named || !id) && hasSameFormatting(style, resolveStyle(document, named)))
      equivalents.set(id, named?.styleId ?? "");
  }
  return equivalents;
}

function hasSameFormatting(one: ResolvedStyle, other: ResolvedStyle): boolean {
  const lookOf = ({ pPr, rPr, numPr }: ResolvedStyle) => ({ pPr, rPr, ilvl: numPr?.ilvl });
  return isSameData(lookOf(one), lookOf(other));
}

/**
 * Returns the id of the document's paragraph style with the given formatting. Creates it if necessary, with a number
 * after its name if that is taken.
 */
function findOrCreateStyle(
  id: string,
  style: ResolvedStyle,
  document: DocumentNode,
  lists: PastedLists,
  number = 0,
): string {
  const { name: own = id } = style;
  const name = number ? `${own} (${number})` : own;
  const present = document.styles.find(name, "paragraph");
  if (present && hasSameFormatting(style, resolveStyle(document, present))) return present.styleId;
  if (present) return findOrCreateStyle(id, style, document, lists, number + 1);
  const styleId = freeStyleId(id, document);
  // Hidden, so that the style gallery only contains the document's own styles.
  const made = ensureUniqueStyle({ styleId, name, type: "paragraph", hidden: true });
  setStyleFormatting(made.styleId, style, document, lists);
  return made.styleId;
}

/**
 * Gives a paragraph style the complete formatting of one from another document, independent of its base styles there.
 */
function setStyleFormatting(
  styleId: string,
  { numPr, pPr, rPr }: ResolvedStyle,
  document: DocumentNode,
  lists: PastedLists,
): void {
  const plain = resolveStyle(document, undefined);
  const ownStyles: Record<"pPr" | "rPr", Snapshot> = { pPr: {}, rPr: {} };
  addDirectFormatting(ownStyles.pPr, pPr, plain.pPr);
  addDirectFormatting(ownStyles.rPr, rPr, plain.rPr);
  if (numPr) ownStyles.pPr.numPr = { numId: lists.get(numPr.numId), ilvl: numPr.ilvl };
  const path = ["styles", "collection", styleId];
  edit().setNodeAsProperty(document, document.styles.getDefault("paragraph")?.styleId, [...path, "basedOn"]);
  edit().setNodeAsProperty(document, ownStyles, [...path, "ownStyles"]);
  if (numPr) lists.giveLevel(numPr, styleId);
}

/** Adds the formatting that differs from that of plain text to a record. */
function addDirectFormatting(record: Snapshot, formatting: Snapshot, plain: Snapshot): Snapshot {
  for (const [key, value] of Object.entries(formatting)) {
    if (value !== undefined && JSON.stringify(value) !== JSON.stringify(plain[key])) setProperty(record, key, value);
  }
  return record;
}

function setProperty(record: Snapshot, key: string, value: unknown): void {
  record[key] = key === "rFonts" ? mergeFonts(record.rFonts, value as Snapshot) : value;
}

/** Copies the styles used in comments from another document, within a command. */
export function importStylesOf(threads: readonly Snapshot[], source: FragmentSource, document: DocumentNode): void {
  renameStylesIn(threads, (id) => importDefinition(id, source, document));
}

/** Returns the id of a copied style in this document, or `undefined` if the source document lacks it. */
function importDefinition(id: string | undefined, source: FragmentSource, document: DocumentNode): string | undefined {
  const data = id === undefined ? undefined : source.styleDefinitions[id];
  const name = data?.name ?? id;
  return data && (document.styles.find(name, data.type)?.styleId ?? copyDefinition(id!, name!, source, document));
}

/**
 * Like `importDefinition`, but gives a table style a number after its name if the document has a different one of that
 * name. Otherwise a pasted table could get borders that it never had.
 */
function importTableStyle(
  id: string | undefined,
  source: FragmentSource,
  document: DocumentNode,
  number = 0,
): string | undefined {
  const data = id === undefined ? undefined : source.styleDefinitions[id];
  if (!data) return undefined;
  const name = `${data.name ?? id}${number ? ` (${number})` : ""}`;
  const present = document.styles.find(name, "table");
  if (!present) return copyDefinition(id!, name, source, document);
  return hasSameDefinition(toData(present), data)
    ? present.styleId
    : importTableStyle(id, source, document, number + 1);
}

/** Adds a style of the source document under a name, and returns its id. */
function copyDefinition(id: string, name: string, source: FragmentSource, document: DocumentNode): string {
  const styleId = freeStyleId(id, document);
  const { link, next, aliases, basedOn, ...rest } = structuredClone(source.styleDefinitions[id]!);
  removeThemeReferences(rest);
  // The style's list isn't copied.
  delete rest.ownStyles?.pPr?.numPr;
  const path = ["styles", "collection", styleId];
  edit().setNodeAsProperty(document, StyleClass.from({ ...rest, name, styleId, default: undefined }), path);
  // Added before its base style is copied, because the two could refer to each other.
  edit().setNodeAsProperty(document, importDefinition(basedOn, source, document), [...path, "basedOn"]);
  return styleId;
}

function hasSameDefinition(one: Snapshot, other: Snapshot): boolean {
  const formattingOf = ({ ownStyles }: Snapshot) => {
    const copy = structuredClone(ownStyles) ?? {};
    removeThemeReferences(copy);
    return normalizeData(copy);
  };
  return isSameData(formattingOf(one), formattingOf(other));
}

function freeStyleId(id: string, document: DocumentNode, number = commandManager.chooseNumber(0)): string {
  const numbered = number ? `${id}_${number}` : id;
  return document.styles.getById(numbered) ? freeStyleId(id, document, number + 1) : numbered;
}

function hasTheme(record: Snapshot | undefined): boolean {
  return Object.keys(record ?? {}).some((key) => /theme/i.test(key));
}

/** Removes theme colours. Files always contain the resulting colour as well. */
function removeThemeReferences(data: unknown): void {
  if (!isPlainObject(data)) return;
  for (const key of Object.keys(data)) {
    if (/^theme|theme$/i.test(key)) delete data[key];
    else removeThemeReferences(data[key]);
  }
}
