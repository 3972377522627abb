import { isPlainObject } from "@zorvy/utils";
import { type DocumentNode, type Snapshot, StyleClass } from "@zorvy/zizove";
import { commandManager } from "../../editing/CommandManager.ts";
import { edit } from "../../editing/TrackingSwitch.ts";
import { ensureUniqueStyle } from "../../styles/ensureUniqueStyle.ts";
import { resolveStyle } from "../effectiveProperties.ts";
import { type FragmentSource, isParagraph, isTable, nodesIn, ownProps, type ResolvedStyle } from "../Fragment.ts";
import { renameRawStyles, renameStylesIn } from "../rawContent.ts";
import { giveLook, inline, looksSame, matchStyles } from "./matchStyles.ts";
import type { PastedLists } from "./PastedLists.ts";

/**
 * Makes nodes from another document look as they did, within a command. They keep a style where the document has one of that
 * name and that look, and say all else themselves. Headings become those of the document, or it would leave them out of its
 * outline and its contents. Styles that the document doesn't use yet are brought in: those of the `wanted` paragraphs, of tables
 * and of text boxes.
 */
export function reconcilePastedStyles(
  blocks: Snapshot[],
  source: FragmentSource,
  document: DocumentNode,
  lists: PastedLists,
  wanted: readonly Snapshot[] = blocks,
): void {
  const plain = resolveStyle(document, undefined);
  const named = new Set(nodesIn(wanted).map(({ styles }) => styles?.ownStyles?.pPr?.styleId));
  const { equivalents, headings } = matchStyles(source, named, document, lists);
  /** Returns whether the record has kept its style. One that the source lacks is as good as none. */
  const keepStyle = (record: Snapshot) => {
    const id = equivalents.get(record.styleId in source.styles ? record.styleId : "");
    record.styleId = id || undefined;
    return id !== undefined;
  };

  for (const node of nodesIn(blocks)) {
    if (isTable(node)) {
      const tblPr = ownProps(node, "tblPr");
      tblPr.styleId = importDefinition(tblPr.styleId, source, document);
    }
    if (!isParagraph(node) || node.look === undefined) continue;
    const [pPr, look] = [ownProps(node, "pPr"), source.looks[node.look]!];
    const styled = source.styles[pPr.styleId ?? ""] ?? plain;
    const hasStyle = keepStyle(pPr);
    // What a table says of its text counts less than a style that has come along.
    const isDressed = hasStyle && !headings.has(pPr.styleId);
    if (!hasStyle) inline(pPr, look, plain.pPr);
    else if (isDressed) inline(pPr, { ...look, numPr: undefined }, styled.pPr);
    const numId = document.styles.getById(pPr.styleId)?.getParagraphStyle("numPr.numId");
    const isNumberedByStyle = headings.has(pPr.styleId) || (look.numPr && lists.get(look.numPr.numId) === numId);
    if (pPr.numPr || !numId || !isNumberedByStyle)
      pPr.numPr = look.numPr ? { ...look.numPr } : (pPr.numPr || numId) && { numId: 0 };
    for (const run of [...node.children, node.tail]) {
      if (run.look === undefined && !run.styles) continue;
      const [rPr, shown] = [ownProps(run, "rPr"), source.looks[run.look]];
      const isStyled = rPr.styleId === undefined || keepStyle(rPr);
      if (!shown) continue;
      // The theme is another one here.
      for (const key of ["rFonts", "color", "u"]) if (hasTheme(rPr[key])) rPr[key] = shown[key];
      if (!hasStyle || !isStyled) inline(rPr, shown, hasStyle ? styled.rPr : plain.rPr);
      else if (isDressed && !rPr.styleId) Object.assign(rPr, inline({}, shown, styled.rPr), { ...rPr });
    }
  }
  const styleFor = (id: string) => importDefinition(id, source, document);
  // A shape is as large as its text was.
  const styleInShape = (id: string) =>
    source.styles[id]?.type === "paragraph" ? styleLike(id, source.styles[id], document, lists) : styleFor(id);
  for (const node of nodesIn(blocks)) {
    dropTheme(node.styles);
    renameRawStyles(node, node.figure ? styleInShape : styleFor);
  }
}

/** The id of the document's paragraph style that has a look. It is made, with a number where another one has its name. */
function styleLike(id: string, style: ResolvedStyle, document: DocumentNode, lists: PastedLists, number = 0): string {
  const { name: own = id } = style;
  const name = number ? `${own} (${number})` : own;
  const present = document.styles.find(name, "paragraph");
  if (present && looksSame(style, resolveStyle(document, present))) return present.styleId;
  if (present) return styleLike(id, style, document, lists, number + 1);
  const styleId = freeStyleId(id, document);
  // The user is offered the document's own.
  const made = ensureUniqueStyle({ styleId, name, type: "paragraph", hidden: true });
  giveLook(made.styleId, style, document, lists);
  return made.styleId;
}

/** Brings in the styles that comments from another document name, within a command. */
export function importStylesOf(threads: readonly Snapshot[], source: FragmentSource, document: DocumentNode): void {
  renameStylesIn(threads, (id) => importDefinition(id, source, document));
}

/** Returns the id that a style has here. One that the source lacks is as good as none. */
function importDefinition(id: string | undefined, source: FragmentSource, document: DocumentNode): string | undefined {
  const { styles } = document;
  const data = id === undefined ? undefined : source.styleDefinitions[id];
  const present = data && styles.find(data.name ?? id, data.type);
  if (!data || present) return present?.styleId;
  const styleId = freeStyleId(id!, document);
  const { link, next, aliases, basedOn, ...rest } = structuredClone(data);
  dropTheme(rest);
  // Its list stays behind.
  delete rest.ownStyles?.pPr?.numPr;
  const path = ["styles", "collection", styleId];
  edit().setNodeAsProperty(document, StyleClass.from({ ...rest, styleId, default: undefined }), path);
  // It is there before its base is asked for, which may be based on it.
  edit().setNodeAsProperty(document, importDefinition(basedOn, source, document), [...path, "basedOn"]);
  return styleId;
}

function freeStyleId(id: string, document: DocumentNode, number = commandManager.chooseNumber(0)): string {
  const numbered = number ? `${id}_${number}` : id;
  return document.styles.getById(numbered) ? freeStyleId(id, document, number + 1) : numbered;
}

function hasTheme(record: Snapshot | undefined): boolean {
  return Object.keys(record ?? {}).some((key) => /theme/i.test(key));
}

/** Files give every colour of a theme outright too. */
function dropTheme(data: unknown): void {
  if (!isPlainObject(data)) return;
  for (const key of Object.keys(data)) {
    if (/^theme|theme$/i.test(key)) delete data[key];
    else dropTheme(data[key]);
  }
}
