import { isPlainObject } from "@zorvy/utils";
import { type DocumentNode, headingLevelOf, type Snapshot, StyleClass } from "@zorvy/zizove";
import { commandManager } from "../../editing/CommandManager.ts";
import { isSameData } from "../../editing/canJoin.ts";
import { edit } from "../../editing/TrackingSwitch.ts";
import { ensureUniqueStyle } from "../../styles/ensureUniqueStyle.ts";
import { importStyle } from "../../styles/importStyle.ts";
import { NO_OUTLINE_LEVEL, resolveStyle } from "../effectiveProperties.ts";
import { type FragmentSource, isParagraph, isTable, nodesIn, ownProps, type ResolvedStyle } from "../Fragment.ts";
import { renameRawStyles, renameStylesIn } from "../rawContent.ts";

/**
 * Makes nodes from another document look as they did, within a command. They keep a style where the document has one of that
 * name and that look, and say all else themselves. Headings become those of the document, or it would leave them out of its
 * outline and its contents. The styles of tables and text boxes are brought in.
 */
export function reconcilePastedStyles(blocks: Snapshot[], source: FragmentSource, document: DocumentNode): void {
  const plain = resolveStyle(document, undefined);
  const equivalents = new Map<string, string>();
  const numberedHeadings = new Set<string | undefined>();
  for (const [id, { name, type, ...look }] of Object.entries(source.styles)) {
    const named = id ? document.styles.find(name ?? id, type) : undefined;
    const heading = headingLike(named, look.pPr.outlineLvl, name ?? id);
    if (heading) {
      equivalents.set(id, heading.styleId);
      if (heading.getParagraphStyle("numPr.numId")) numberedHeadings.add(heading.styleId);
      continue;
    }
    const { pPr, rPr } = resolveStyle(document, named);
    if ((named || !id) && isSameData(look, { pPr, rPr })) equivalents.set(id, named?.styleId ?? "");
  }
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
    const hasStyle = keepStyle(pPr);
    if (!hasStyle) inline(pPr, look, plain.pPr);
    if (pPr.numPr || !numberedHeadings.has(pPr.styleId))
      pPr.numPr = look.numPr ? { ...look.numPr } : pPr.numPr && { numId: 0 };
    for (const run of [...node.children, node.tail]) {
      if (run.look === undefined && !run.styles) continue;
      const [rPr, shown] = [ownProps(run, "rPr"), source.looks[run.look]];
      const isStyled = rPr.styleId === undefined || keepStyle(rPr);
      if (!shown) continue;
      // The theme is another one here.
      for (const key of ["rFonts", "color", "u"]) if (hasTheme(rPr[key])) rPr[key] = shown[key];
      if (!hasStyle || !isStyled) inline(rPr, shown, plain.rPr);
    }
  }
  const styleFor = (id: string) => importDefinition(id, source, document);
  // A shape is as large as its text was.
  const styleInShape = (id: string) =>
    source.styles[id]?.type === "paragraph" ? styleLike(id, source.styles[id], document) : styleFor(id);
  for (const node of nodesIn(blocks)) {
    dropTheme(node.styles);
    renameRawStyles(node, node.figure ? styleInShape : styleFor);
  }
}

/** The document's style for headings of a level, which some files only tell by the name. The one of the same name comes first. */
function headingLike(named: StyleClass | undefined, outlineLvl: number, name: string): StyleClass | undefined {
  const level = outlineLvl < NO_OUTLINE_LEVEL ? outlineLvl : headingLevelOf(name);
  if (level === undefined) return undefined;
  return named?.getParagraphStyle("outlineLvl") === level ? named : importStyle("paragraph", `heading ${level + 1}`);
}

/** The id of the document's paragraph style that has a look. It is made, with a number where another one has its name. */
function styleLike(id: string, { name = id, type, ...look }: ResolvedStyle, document: DocumentNode): string {
  const { styles } = document;
  const plain = resolveStyle(document, undefined);
  const styleFrom = (number: number): string => {
    const numbered = number ? `${name} (${number})` : name;
    const present = styles.find(numbered, "paragraph");
    if (present) {
      const { pPr, rPr } = resolveStyle(document, present);
      return isSameData(look, { pPr, rPr }) ? present.styleId : styleFrom(number + 1);
    }
    const ownStyles = { pPr: {}, rPr: {} };
    inline(ownStyles.pPr, look.pPr, plain.pPr);
    inline(ownStyles.rPr, look.rPr, plain.rPr);
    const basedOn = styles.getDefault("paragraph")?.styleId;
    const styleId = freeStyleId(id, document);
    // The user is offered the document's own.
    const definition = { styleId, name: numbered, type: "paragraph", hidden: true, basedOn, ownStyles } as const;
    return ensureUniqueStyle(definition).styleId;
  };
  return styleFrom(0);
}

/** Brings in the styles that comments from another document name, within a command. */
export function importStylesOf(threads: readonly Snapshot[], source: FragmentSource, document: DocumentNode): void {
  renameStylesIn(threads, (id) => importDefinition(id, source, document));
}

/** Adds to a record what a look has otherwise than plain text. */
function inline(record: Snapshot, look: Snapshot, plain: Snapshot): void {
  for (const [key, value] of Object.entries(look)) {
    if (value !== undefined && JSON.stringify(value) !== JSON.stringify(plain[key])) record[key] = value;
  }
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
