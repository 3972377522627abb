import { toastStore } from "@zorvy/design-system/core";
import { createMessages } from "@zorvy/i18n";
import { isPlainObject, nestedDifference } from "@zorvy/utils";
import {
  type ChangeRevisionNode,
  ComplexFieldEndIdentity,
  ComplexFieldHyperlinkIdentity,
  ComputedField,
  type DataPath,
  FieldLockNode,
  findAncestor,
  getOwnRunProps,
  hasVisibleContent,
  isDisplayedUnsupportedNode,
  isEmbeddedDocument,
  type ModelNode,
  type ModelTreeNode,
  nodesBetween,
  ParagraphGlyphIdentity,
  ParagraphIdentity,
  ParagraphNode,
  type Relationship,
  revisionableFieldsOf,
  SectionIdentity,
  type SectionNode,
  type Snapshot,
  type StyleRecord,
  TableCellIdentity,
  type TableCellNode,
  TableIdentity,
  type TableNode,
  TableRowIdentity,
  type TableRowNode,
  TextIdentity,
  TextNode,
  takeTimestamp,
  toRevisionDiff,
  UnsupportedTreeNode,
} from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { isSameData } from "../editing/canJoinTexts.ts";
import { emptyParagraphLike } from "../editing/emptyParagraphLike.ts";
import { isMarker, isNonFormField, otherMarkerOf } from "../editing/markers.ts";
import type { PlainCommands, SectionJoin, Side } from "../editing/PlainCommands.ts";
import type { RevisionLayer } from "../editing/TrackingSwitch.ts";
import { normalizeData, toData } from "../instructions/snapshots.ts";
import { withRunProps } from "../typing/typeText.ts";
import { isEditableInsertion, isNewInsertion, isOwnRevision, newRevision } from "./newRevision.ts";

const { t } = createMessages({
  untracked: {
    ru: "Это изменение внесено без отслеживания: его нельзя будет отклонить.",
    en: "This change was made without tracking: it can’t be rejected later.",
    tr: "Bu değişiklik izlenmeden yapıldı: daha sonra reddedilemez.",
    kk: "Бұл өзгеріс бақылаусыз енгізілді: оны кейін қабылдамай тастау мүмкін емес.",
  },
});

type Styled = ModelTreeNode & { styles: { ownStyles: StyleRecord } };
type Group = "rPr" | "pPr" | "tblPr" | "trPr" | "tcPr";

/**
 * The operations while changes are tracked. Inserted content is marked, deleted content stays and is marked, and the
 * old values of changed properties are kept. The user's own insertions are edited without further revisions.
 */
export class RevisionCommands implements RevisionLayer {
  constructor(private readonly originalCommands: PlainCommands) {}

  get isActive(): boolean {
    return commandManager.document.settings.trackRevisions === true;
  }

  notifyNonRevisionableAction(): void {
    toastStore.create({ id: "untracked-change", feedback: "warning", title: t("untracked") });
  }

  addToElement<Node extends ModelTreeNode>(target: ModelTreeNode, node: Node, side: Side = "next"): Node {
    if (node.hasRoot) return this.moveToElement(target, node, side);
    const isLast = (side === "next" ? target.nextSibling : target) === target.parent!.tail;
    for (const part of node.isLeaf ? [node] : [node, ...nodesBetween(node.head!, node.tail!), node.tail!]) {
      if (showsInsertion(part, node) && !(part === node.tail && isLast)) part.update({ ins: newRevision() });
    }
    this.originalCommands.addToElement(target, node, side);
    // The last paragraph mark of a story can't be an insertion, so the new mark is that of the paragraph before.
    const above = node.prevSibling;
    if (isLast && ParagraphIdentity.is(node) && ParagraphIdentity.is(above)) this.#endAnew(above, node);
    return node;
  }

  /**
   * Rejecting the insertion keeps the last paragraph mark, so it has to store the formatting of the old last paragraph,
   * and the revisions of its section break.
   */
  #endAnew(old: ParagraphNode, added: ParagraphNode): void {
    for (const [from, to, group] of [
      [old, added, "pPr"],
      [old.glyphNode, added.glyphNode, "rPr"],
    ] as const) {
      const shown = normalizedDataOf(to.styles.ownStyles[group]);
      this.originalCommands.setNodeAsProperty(to, normalizeData(toData(from.styles.ownStyles[group])), [
        "styles",
        "ownStyles",
        group,
      ]);
      this.#setOwnStyles(to, group, () => shown);
    }
    for (const kind of ["ins", "del"] as const) {
      const mark = toData(old.tail![kind]);
      if (!mark) continue;
      this.originalCommands.setNodeAsProperty(old.tail!, undefined, [kind]);
      this.originalCommands.setNodeAsProperty(added.tail!, mark, [kind]);
    }
    this.#mark(old.tail!, "ins");
  }

  insertChildElement<Node extends ModelTreeNode>(parent: ModelTreeNode, node: Node, side: Side = "next"): Node {
    return this.addToElement(side === "next" ? parent.head! : parent.tail!, node, side);
  }

  /** Moves invisible markers only. Text is moved by `moveTextRange`, which marks the original as deleted. */
  moveToElement<Node extends ModelTreeNode>(target: ModelTreeNode, node: Node, side: Side = "next"): Node {
    return node.del ? node : this.originalCommands.moveToElement(target, node, side);
  }

  moveToChildElement<Node extends ModelTreeNode>(parent: ModelTreeNode, node: Node, side: Side = "next"): Node {
    return this.moveToElement(side === "next" ? parent.head! : parent.tail!, node, side);
  }

  deleteElement(node: ModelTreeNode): void {
    if (node.del || node.destroyed) return;
    if (ParagraphIdentity.is(node)) this.#deleteParagraph(node);
    else if ((isTablePart(node) ? isOwnInsertion(node) : isEditableInsertion(node.ins)) && !hasOthersInside(node))
      this.originalCommands.deleteElement(node);
    else if (isTablePart(node)) this.#deleteTablePart(node);
    else if (isEmbeddedDocument(node.unsupported)) {
      this.notifyNonRevisionableAction();
      this.originalCommands.deleteElement(node);
    } else if (isTrackable(node)) {
      for (const end of [node, isMarker(node) ? otherMarkerOf(node) : undefined]) if (end) this.#mark(end, "del");
    }
  }

  deleteColumn(cells: readonly TableCellNode[]): void {
    const isOwnColumn = cells.every((cell) => isOwnInsertion(cell) && !hasOthersInside(cell));
    if (!isOwnColumn && !cells.some(({ ins }) => ins)) {
      for (const cell of cells) this.#deleteTablePart(cell);
      return;
    }
    // Files can't store that a cell was inserted and then deleted.
    if (!isOwnColumn) this.notifyNonRevisionableAction();
    this.originalCommands.deleteColumn(cells);
  }

  #deleteTablePart(part: ModelTreeNode): void {
    this.#mark(part, "del");
    this.#deleteText(part);
  }

  #deleteParagraph(paragraph: ParagraphNode): void {
    for (const child of [...paragraph.stableChildren]) if (!child.isSentinel) this.deleteElement(child);
    if (!paragraph.isLastParagraph) this.joinWithNext(paragraph);
  }

  /** Deletes the contents of a table, row or cell. Rows that the user has inserted are deleted with them. */
  #deleteText(container: ModelTreeNode): void {
    for (const child of [...container.stableChildren].reverse()) {
      if (TableRowIdentity.is(child) && isOwnRevision(child.ins)) this.deleteElement(child);
      else if (TableRowIdentity.is(child) || TableCellIdentity.is(child)) this.#deleteText(child);
      else this.deleteElement(child);
    }
  }

  splitElement(node: ModelTreeNode, data?: Snapshot, tailData?: Snapshot): ModelTreeNode {
    const first = node.parent!;
    if (ParagraphIdentity.is(first) && node === first.tail && ownsEnd(first)) {
      const second = this.addToElement(first, emptyParagraphLike(first));
      if (data) this.originalCommands.updateElement(second, data);
      if (tailData) this.originalCommands.updateElement(second.tail!, tailData);
      return second;
    }
    // In files, a paragraph mark contains the section break, so both are inserted or deleted together.
    const mark = node.prevSibling!.tail;
    if (SectionIdentity.is(first) && (!isOwnRevision(mark?.ins) || mark?.del))
      this.addToElement(node, new ParagraphNode(), "prev");
    const second = this.originalCommands.splitElement(node, data, tailData);
    this.#mark(first.tail!, "ins");
    return second;
  }

  joinWithNext(node: ParagraphNode | SectionNode, options?: SectionJoin): void {
    const { tail, nextSibling: next } = node;
    if (tail!.del) return;
    if (!isEditableInsertion(tail!.ins)) {
      // If two adjacent marks have only inserted content between them, the user's own mark is deleted for good, and the
      // other one keeps its state.
      const above = node.prevSibling!;
      if (hasOwnEnd(next!) && isAllInserted(next)) this.#takeIn(node, next!);
      else if (hasOwnEnd(above) && !hasVisibleContent(node)) this.joinWithNext(above);
      else
        for (const end of SectionIdentity.is(node) ? [tail!, node.lastChild!.tail!] : [tail!]) this.#mark(end, "del");
    } else if (next!._typeName !== node._typeName) {
      if (!(node as ParagraphNode).hasContent) this.originalCommands.deleteElement(node);
    } else if (ParagraphIdentity.is(node) && hasVisibleContent(node) && isAllInserted(node))
      this.#joinInserted(node, next as ParagraphNode);
    else this.originalCommands.joinWithNext(node, options);
  }

  #takeIn(first: ModelTreeNode, second: ModelTreeNode): void {
    const plain = this.originalCommands;
    for (const child of [...second.stableChildren])
      if (!child.isSentinel) plain.moveToChildElement(first, child, "prev");
    plain.deleteElement(second);
  }

  /** The joined paragraph has the formatting of the first, but rejecting the revisions restores that of the second. */
  #joinInserted(first: ParagraphNode, second: ParagraphNode): void {
    const shown = normalizedDataOf(first.styles.ownStyles.getPPr());
    const styles = toData(second.styles);
    const plain = this.originalCommands;
    plain.joinWithNext(first);
    plain.setNodeAsProperty(first, styles, ["styles"]);

    this.#setOwnStyles(first, "pPr", () => shown);
  }

  updateElement<Node extends ModelTreeNode>(node: Node, data: Snapshot, merge = true, path: DataPath = []): Node {
    const write = () => this.originalCommands.updateElement(node, data, merge, path);
    if (node.isRoot || isOwnInsertion(node)) return write();
    // Files can't store a changed link target within the insertion of the link.
    if (ComplexFieldHyperlinkIdentity.is(node) && node.ins) {
      this.#untracked(node, write);
      return node;
    }
    const fields = revisionableFieldsOf(node.constructor);
    const entries = Object.entries(data);
    const tracked = path.length ? [] : entries.filter(([name]) => fields.has(name));
    const others = entries.filter((entry) => !tracked.includes(entry));
    if (tracked.length) {
      const valuesOf = (source: Snapshot) =>
        normalizedDataOf(Object.fromEntries([...fields.keys()].map((name) => [name, source[name]])));
      const after = applyChanges(valuesOf(node.change?.result ?? node), Object.fromEntries(tracked), merge);
      this.#setChange(node, ["change"], node.change, nestedDifference(valuesOf(node), after));
    }
    if (others.length)
      this.#untracked(node, () => this.originalCommands.updateElement(node, Object.fromEntries(others), merge, path));
    return node;
  }

  /** Shared items such as lists and styles are no revisions by themselves. */
  setNodeAsProperty(context: ModelTreeNode, value: unknown, path: DataPath): void {
    const write = () => this.originalCommands.setNodeAsProperty(context, value, path);
    if (context.isRoot || context.isLocalRoot || isOwnInsertion(context)) write();
    else this.#untracked(context, write);
  }

  #untracked(node: ModelTreeNode, change: () => void): void {
    const seen = takeTimestamp();
    change();
    if (node.changedAt > seen) this.notifyNonRevisionableAction();
  }

  insertText(node: TextNode, offset: number, text: string): TextNode {
    const plain = this.originalCommands;
    if (!text || (isEditableInsertion(node.ins) && !node.del)) return plain.insertText(node, offset, text);
    const next = offset === 0 ? node : offset < node.length ? plain.splitText(node, offset) : node.nextSibling!;
    const goesOn =
      TextIdentity.is(next) &&
      isEditableInsertion(next.ins) &&
      !next.del &&
      isSameData(getOwnRunProps(next), getOwnRunProps(node));
    if (goesOn) return plain.insertText(next, 0, text);
    return this.addToElement(
      next,
      withRunProps(TextNode.new({ value: text }), normalizedDataOf(getOwnRunProps(node))),
      "prev",
    );
  }

  deleteText(node: TextNode, offset: number, length: number): TextNode {
    const plain = this.originalCommands;
    if (!length || node.del) return node;
    if (isEditableInsertion(node.ins)) return plain.deleteText(node, offset, length);
    if (offset + length < node.length) plain.splitText(node, offset + length);
    const deleted = offset ? plain.splitText(node, offset) : node;
    this.#mark(deleted, "del");
    return deleted;
  }

  splitText(node: TextNode, offset: number): TextNode {
    return this.originalCommands.splitText(node, offset);
  }

  updateRunStyles(node: ModelTreeNode, rPr: Snapshot, merge = true): void {
    if (isNewInsertion(node.ins) && !ParagraphGlyphIdentity.is(node))
      this.originalCommands.updateRunStyles(node, rPr, merge);
    else this.#setOwnStyles(node as Styled, "rPr", (shown) => applyChanges(shown, rPr, merge));
  }

  resetRunStyles(node: ModelTreeNode, rPr: Snapshot = {}): void {
    if (isNewInsertion(node.ins) && !ParagraphGlyphIdentity.is(node)) this.originalCommands.resetRunStyles(node, rPr);
    else this.#setOwnStyles(node as Styled, "rPr", () => normalizedDataOf(rPr));
  }

  updateParagraphStyles(paragraph: ParagraphNode, pPr: Snapshot, merge = true): void {
    this.#setOwnStyles(paragraph, "pPr", (shown) => applyChanges(shown, pPr, merge));
  }

  updateTableStyles(table: TableNode, tblPr: Snapshot, merge = true): void {
    this.#setOwnStyles(table, "tblPr", (shown) => applyChanges(shown, tblPr, merge));
  }

  updateTableRowStyles(row: TableRowNode, trPr: Snapshot, merge = true): void {
    this.#setOwnStyles(row, "trPr", (shown) => applyChanges(shown, trPr, merge));
  }

  updateTableCellStyles(cell: TableCellNode, tcPr: Snapshot, merge = true): void {
    this.#setOwnStyles(cell, "tcPr", (shown) => applyChanges(shown, tcPr, merge));
  }

  updateSectionProperties(section: SectionNode, properties: Snapshot, merge = true): void {
    this.updateElement(section, properties, merge);
  }

  updateTableGrid(table: TableNode, grid: readonly number[]): void {
    const before = table.orignialGrid ?? table.grid ?? [];
    this.originalCommands.updateTableGrid(table, grid);
    if (isOwnInsertion(table)) return;
    this.originalCommands.setNodeAsProperty(table, before, ["orignialGrid"]);
    this.#setOwnStyles(table, "tblPr", (shown) => shown);
  }

  updateRelationship(root: ModelTreeNode, relationship: Relationship): void {
    this.originalCommands.updateRelationship(root, relationship);
  }

  /**
   * Sets direct formatting to what `change` returns for the displayed formatting. If the result equals the original
   * formatting, no revision is kept.
   */
  #setOwnStyles(node: Styled, group: Group, change: (shown: Snapshot) => Snapshot): void {
    const { ownStyles } = node.styles;
    const after = change(normalizedDataOf(ownStyles.displayed(group)));
    const path = ["styles", "ownStyles"];
    if (isOwnInsertion(ParagraphGlyphIdentity.is(node) ? node.parent! : node)) {
      this.originalCommands.setNodeAsProperty(node, normalizeData(after), [...path, group]);
      this.originalCommands.setNodeAsProperty(node, undefined, [...path, "change"]);
      return;
    }
    const difference = nestedDifference({ [group]: normalizedDataOf(ownStyles[group]) }, { [group]: after });
    // The old column widths belong to the revision of the table.
    const hasOldGrid = TableIdentity.is(node) && node.orignialGrid !== undefined;
    this.#setChange(node, [...path, "change"], ownStyles.change, difference ?? (hasOldGrid ? {} : undefined));
  }

  #setChange(node: ModelTreeNode, path: DataPath, known: ChangeRevisionNode | undefined, difference?: Snapshot): void {
    const diff = difference && toRevisionDiff(difference);
    if (known && diff && isSameData(known.diff, diff)) return;
    // The user's own revision keeps its id, so that comments on it stay attached.
    const change: Snapshot | undefined = diff && {
      ...newRevision(),
      ...(isOwnRevision(known) && { id: known!.id }),
      diff,
    };
    // Data of the file about the original state is still valid.
    const __previous = known?.unsupported.__previous;
    if (change && __previous) change.unsupported.__previous = __previous;
    this.originalCommands.setNodeAsProperty(node, change, path);
  }

  #mark(node: ModelTreeNode, kind: "ins" | "del"): void {
    if (node[kind]) return;
    // A deleted link gets its original target back, because files can't store both revisions.
    if (ComplexFieldHyperlinkIdentity.is(node)) this.originalCommands.setNodeAsProperty(node, undefined, ["change"]);
    this.originalCommands.setNodeAsProperty(node, newRevision(), [kind]);
  }
}

/** Whether a node is a table, a row or a cell. */
export function isTablePart(node: ModelTreeNode): boolean {
  return TableIdentity.is(node) || TableRowIdentity.is(node) || TableCellIdentity.is(node);
}

/**
 * Whether a child of a paragraph can be inserted or deleted as a revision. Invisible markers can't, except those of
 * fields. Nor can embedded documents: files have them between paragraphs, where there are no revisions.
 */
export function isTrackable(node: ModelTreeNode): boolean {
  if (isEmbeddedDocument(node.unsupported)) return false;
  if (node instanceof UnsupportedTreeNode) return "styles" in node || isDisplayedUnsupportedNode(node);
  return !node.isSynthetic && (!isMarker(node) || node instanceof FieldLockNode || ComplexFieldEndIdentity.is(node));
}

/** Whether a part of an inserted node is marked as inserted: text, and the outermost new part of a table. */
function showsInsertion(part: ModelTreeNode, whole: ModelTreeNode): boolean {
  if (isTablePart(part)) return part === whole || TableIdentity.is(part);
  if (ParagraphGlyphIdentity.is(part)) return part.parent === whole || !part.parent!.isLastInParent;
  return !ParagraphIdentity.is(part) && isTrackable(part);
}

/** Whether rejecting the user's insertions deletes all of a node. */
function isOwnInsertion(node: ModelTreeNode): boolean {
  if (ParagraphIdentity.is(node) && isOwnRevision(node.tail!.ins) && isAllInserted(node)) return true;
  if (!isTablePart(node) && !ParagraphIdentity.is(node)) return isNewInsertion(node.ins);
  const isOwnPart = (part: ModelTreeNode) =>
    isOwnRevision(part.ins) ||
    (TableIdentity.is(part) && [...part.stableChildren].every(({ ins }) => isOwnRevision(ins)));
  return findAncestor(node, (above) => isTablePart(above) && isOwnPart(above)) !== undefined;
}

/**
 * Whether a new paragraph after this one leaves this paragraph's mark unchanged. That isn't so for the last mark of a
 * story, which can't be an insertion, nor for an inserted mark after older text, which belongs to the paragraph below.
 */
function ownsEnd(paragraph: ParagraphNode): boolean {
  return !paragraph.isLastInParent && (!paragraph.tail!.ins || isAllInserted(paragraph));
}

/** Whether the user has inserted the mark between a paragraph and the next one. */
function hasOwnEnd(block: ModelTreeNode): block is ParagraphNode {
  return (
    ParagraphIdentity.is(block) && !block.isLastInParent && isEditableInsertion(block.tail!.ins) && !block.tail!.del
  );
}

/** Whether the whole content of a paragraph is inserted. */
export function isAllInserted(paragraph: ParagraphNode): boolean {
  return [...paragraph.stableChildren].every((child) => child.ins || child.isSentinel || !isTrackable(child));
}

/** Whether another author has inserted text in the user's insertion, or has updated that field. */
function hasOthersInside(node: ModelTreeNode): boolean {
  const field = ComplexFieldEndIdentity.is(node) ? otherMarkerOf(node) : node;
  if (!(field instanceof ComputedField && isNonFormField(field)) && node.isLeaf) return false;
  const [first, last] = field instanceof ComputedField ? [field, field.end] : [node.head!, node.tail!];
  return [...nodesBetween(first, last)].some(({ ins }) => ins && !isOwnRevision(ins));
}

/** Returns properties as plain data without type names. */
function normalizedDataOf(properties: ModelNode | Snapshot | undefined): Snapshot {
  return (normalizeData(toData(properties)) ?? {}) as Snapshot;
}

/** Returns `data` with `changes` applied in the same way as by the untracked operations. */
function applyChanges(data: Snapshot, changes: Snapshot, merge: boolean): Snapshot {
  const result = { ...data };
  for (const [key, value] of Object.entries(changes)) {
    result[key] = merge && isPlainObject(value) ? applyChanges(data[key] ?? {}, value, true) : value;
  }
  return normalizedDataOf(result);
}
