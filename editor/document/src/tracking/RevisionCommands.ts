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
import { isSameData } from "../editing/canJoin.ts";
import { emptyParagraphLike } from "../editing/emptyParagraphLike.ts";
import type { PlainCommands, SectionJoin, Side } from "../editing/PlainCommands.ts";
import { isClosedField, isMark, partnerOf } from "../editing/pairs.ts";
import type { RevisionLayer } from "../editing/TrackingSwitch.ts";
import { essenceOf, toData } from "../instructions/snapshots.ts";
import { withRunProps } from "../typing/typeText.ts";
import { isNew, isOwn, isWritten, newRevision } from "./newRevision.ts";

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
 * The operations while changes are tracked. What is added is marked as inserted, what is removed stays and is marked as
 * deleted, and new properties stand beside the old ones. What the user has written is the user's own to change plainly.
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
    // A text always ends with a mark: the one that is new stands before the last paragraph.
    const above = node.prevSibling;
    if (isLast && ParagraphIdentity.is(node) && ParagraphIdentity.is(above)) this.#endAnew(above, node);
    return node;
  }

  /**
   * Rejecting leaves the last mark, so that has to remember how the old last paragraph was, and whether somebody has
   * inserted or deleted the break of the section that ends with it.
   */
  #endAnew(old: ParagraphNode, added: ParagraphNode): void {
    for (const [from, to, group] of [
      [old, added, "pPr"],
      [old.glyphNode, added.glyphNode, "rPr"],
    ] as const) {
      const shown = dataOf(to.styles.ownStyles[group]);
      this.originalCommands.setNodeAsProperty(to, essenceOf(toData(from.styles.ownStyles[group])), [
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

  /** Moves what only marks a place. Words are moved by `moveTextRange`, which leaves the old ones struck out. */
  moveToElement<Node extends ModelTreeNode>(target: ModelTreeNode, node: Node, side: Side = "next"): Node {
    return node.del ? node : this.originalCommands.moveToElement(target, node, side);
  }

  moveToChildElement<Node extends ModelTreeNode>(parent: ModelTreeNode, node: Node, side: Side = "next"): Node {
    return this.moveToElement(side === "next" ? parent.head! : parent.tail!, node, side);
  }

  deleteElement(node: ModelTreeNode): void {
    if (node.del || node.destroyed) return;
    if (ParagraphIdentity.is(node)) this.#deleteParagraph(node);
    else if ((isTablePart(node) ? isOwnInsertion(node) : isWritten(node.ins)) && !hasOthersInside(node))
      this.originalCommands.deleteElement(node);
    else if (isTablePart(node)) this.#deleteTablePart(node);
    else if (isEmbeddedDocument(node.unsupported)) {
      this.notifyNonRevisionableAction();
      this.originalCommands.deleteElement(node);
    } else if (isTrackable(node)) {
      for (const end of [node, isMark(node) ? partnerOf(node) : undefined]) if (end) this.#mark(end, "del");
    }
  }

  deleteColumn(cells: readonly TableCellNode[]): void {
    const isOwnColumn = cells.every((cell) => isOwnInsertion(cell) && !hasOthersInside(cell));
    if (!isOwnColumn && !cells.some(({ ins }) => ins)) {
      for (const cell of cells) this.#deleteTablePart(cell);
      return;
    }
    // Files can't say that a cell was inserted and then deleted.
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

  /** What stands in a table, a row or a cell. A row that the user has put into a table goes with that. */
  #deleteText(container: ModelTreeNode): void {
    for (const child of [...container.stableChildren].reverse()) {
      if (TableRowIdentity.is(child) && isOwn(child.ins)) this.deleteElement(child);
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
    // Files hold the break of a section in the mark of a paragraph, and the two come and go together.
    const mark = node.prevSibling!.tail;
    if (SectionIdentity.is(first) && (!isOwn(mark?.ins) || mark?.del))
      this.addToElement(node, new ParagraphNode(), "prev");
    const second = this.originalCommands.splitElement(node, data, tailData);
    this.#mark(first.tail!, "ins");
    return second;
  }

  joinWithNext(node: ParagraphNode | SectionNode, options?: SectionJoin): void {
    const { tail, nextSibling: next } = node;
    if (tail!.del) return;
    if (!isWritten(tail!.ins)) {
      // Of two marks with nothing older between them, the one that is the user's own really goes, and the other stays
      // as it was.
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

  /** The joined paragraph looks like the first, but what rejecting brings back is the second. */
  #joinInserted(first: ParagraphNode, second: ParagraphNode): void {
    const shown = dataOf(first.styles.ownStyles.getPPr());
    const styles = toData(second.styles);
    const plain = this.originalCommands;
    plain.joinWithNext(first);
    plain.setNodeAsProperty(first, styles, ["styles"]);

    this.#setOwnStyles(first, "pPr", () => shown);
  }

  updateElement<Node extends ModelTreeNode>(node: Node, data: Snapshot, merge = true, path: DataPath = []): Node {
    const write = () => this.originalCommands.updateElement(node, data, merge, path);
    if (node.isRoot || isOwnInsertion(node)) return write();
    // Files can't tell another target of a link from the insertion that the link is a part of.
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
        dataOf(Object.fromEntries([...fields.keys()].map((name) => [name, source[name]])));
      const after = changed(valuesOf(node.change?.result ?? node), Object.fromEntries(tracked), merge);
      this.#setChange(node, ["change"], node.change, nestedDifference(valuesOf(node), after));
    }
    if (others.length)
      this.#untracked(node, () => this.originalCommands.updateElement(node, Object.fromEntries(others), merge, path));
    return node;
  }

  /** What is put into the document as a whole, such as a list or a style, is no change until the text uses it. */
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
    if (!text || (isWritten(node.ins) && !node.del)) return plain.insertText(node, offset, text);
    const next = offset === 0 ? node : offset < node.length ? plain.splitText(node, offset) : node.nextSibling!;
    const goesOn =
      TextIdentity.is(next) &&
      isWritten(next.ins) &&
      !next.del &&
      isSameData(getOwnRunProps(next), getOwnRunProps(node));
    if (goesOn) return plain.insertText(next, 0, text);
    return this.addToElement(next, withRunProps(TextNode.new({ value: text }), dataOf(getOwnRunProps(node))), "prev");
  }

  deleteText(node: TextNode, offset: number, length: number): TextNode {
    const plain = this.originalCommands;
    if (!length || node.del) return node;
    if (isWritten(node.ins)) return plain.deleteText(node, offset, length);
    if (offset + length < node.length) plain.splitText(node, offset + length);
    const deleted = offset ? plain.splitText(node, offset) : node;
    this.#mark(deleted, "del");
    return deleted;
  }

  splitText(node: TextNode, offset: number): TextNode {
    return this.originalCommands.splitText(node, offset);
  }

  updateRunStyles(node: ModelTreeNode, rPr: Snapshot, merge = true): void {
    if (isNew(node.ins) && !ParagraphGlyphIdentity.is(node)) this.originalCommands.updateRunStyles(node, rPr, merge);
    else this.#setOwnStyles(node as Styled, "rPr", (shown) => changed(shown, rPr, merge));
  }

  resetRunStyles(node: ModelTreeNode, rPr: Snapshot = {}): void {
    if (isNew(node.ins) && !ParagraphGlyphIdentity.is(node)) this.originalCommands.resetRunStyles(node, rPr);
    else this.#setOwnStyles(node as Styled, "rPr", () => dataOf(rPr));
  }

  updateParagraphStyles(paragraph: ParagraphNode, pPr: Snapshot, merge = true): void {
    this.#setOwnStyles(paragraph, "pPr", (shown) => changed(shown, pPr, merge));
  }

  updateTableStyles(table: TableNode, tblPr: Snapshot, merge = true): void {
    this.#setOwnStyles(table, "tblPr", (shown) => changed(shown, tblPr, merge));
  }

  updateTableRowStyles(row: TableRowNode, trPr: Snapshot, merge = true): void {
    this.#setOwnStyles(row, "trPr", (shown) => changed(shown, trPr, merge));
  }

  updateTableCellStyles(cell: TableCellNode, tcPr: Snapshot, merge = true): void {
    this.#setOwnStyles(cell, "tcPr", (shown) => changed(shown, tcPr, merge));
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
   * Gives a node the own formatting that `change` makes of what it shows. Formatting that is as it was is no change.
   */
  #setOwnStyles(node: Styled, group: Group, change: (shown: Snapshot) => Snapshot): void {
    const { ownStyles } = node.styles;
    const after = change(dataOf(ownStyles.displayed(group)));
    const path = ["styles", "ownStyles"];
    if (isOwnInsertion(ParagraphGlyphIdentity.is(node) ? node.parent! : node)) {
      this.originalCommands.setNodeAsProperty(node, essenceOf(after), [...path, group]);
      this.originalCommands.setNodeAsProperty(node, undefined, [...path, "change"]);
      return;
    }
    const difference = nestedDifference({ [group]: dataOf(ownStyles[group]) }, { [group]: after });
    // The widths from before a change of the grid are a part of the table's change.
    const hasOldGrid = TableIdentity.is(node) && node.orignialGrid !== undefined;
    this.#setChange(node, [...path, "change"], ownStyles.change, difference ?? (hasOldGrid ? {} : undefined));
  }

  #setChange(node: ModelTreeNode, path: DataPath, known: ChangeRevisionNode | undefined, difference?: Snapshot): void {
    const diff = difference && toRevisionDiff(difference);
    if (known && diff && isSameData(known.diff, diff)) return;
    // A discussion of the user's change goes on.
    const change: Snapshot | undefined = diff && { ...newRevision(), ...(isOwn(known) && { id: known!.id }), diff };
    // What the file says of the time before still holds.
    const __previous = known?.unsupported.__previous;
    if (change && __previous) change.unsupported.__previous = __previous;
    this.originalCommands.setNodeAsProperty(node, change, path);
  }

  #mark(node: ModelTreeNode, kind: "ins" | "del"): void {
    if (node[kind]) return;
    // What is deleted of a link is the old one: files can't say that its target was changed, too.
    if (ComplexFieldHyperlinkIdentity.is(node)) this.originalCommands.setNodeAsProperty(node, undefined, ["change"]);
    this.originalCommands.setNodeAsProperty(node, newRevision(), [kind]);
  }
}

/** Whether a node is a table, a row or a cell. */
export function isTablePart(node: ModelTreeNode): boolean {
  return TableIdentity.is(node) || TableRowIdentity.is(node) || TableCellIdentity.is(node);
}

/**
 * Whether a child of a paragraph can be inserted and deleted as a change. What only marks a place can't, but a field
 * can. Files have embedded documents between paragraphs, where they can't be part of a change.
 */
export function isTrackable(node: ModelTreeNode): boolean {
  if (isEmbeddedDocument(node.unsupported)) return false;
  if (node instanceof UnsupportedTreeNode) return "styles" in node || isDisplayedUnsupportedNode(node);
  return !node.isSynthetic && (!isMark(node) || node instanceof FieldLockNode || ComplexFieldEndIdentity.is(node));
}

/** Which parts of what is inserted get the mark: its text, and of a table the outermost part that is new. */
function showsInsertion(part: ModelTreeNode, whole: ModelTreeNode): boolean {
  if (isTablePart(part)) return part === whole || TableIdentity.is(part);
  if (ParagraphGlyphIdentity.is(part)) return part.parent === whole || !part.parent!.isLastInParent;
  return !ParagraphIdentity.is(part) && isTrackable(part);
}

/** Whether all of a node goes when the user's insertions are rejected. */
function isOwnInsertion(node: ModelTreeNode): boolean {
  if (ParagraphIdentity.is(node) && isOwn(node.tail!.ins) && isAllInserted(node)) return true;
  if (!isTablePart(node) && !ParagraphIdentity.is(node)) return isNew(node.ins);
  const isOwnPart = (part: ModelTreeNode) =>
    isOwn(part.ins) || (TableIdentity.is(part) && [...part.stableChildren].every(({ ins }) => isOwn(ins)));
  return findAncestor(node, (above) => isTablePart(above) && isOwnPart(above)) !== undefined;
}

/**
 * Whether a new paragraph behind this one leaves the mark of this one as it is, so that only the next one is new. The
 * last mark of a text can't be new, and a new one behind older words has come with the paragraph below.
 */
function ownsEnd(paragraph: ParagraphNode): boolean {
  return !paragraph.isLastInParent && (!paragraph.tail!.ins || isAllInserted(paragraph));
}

/** Whether the user has parted a paragraph from the next one. */
function hasOwnEnd(block: ModelTreeNode): block is ParagraphNode {
  return ParagraphIdentity.is(block) && !block.isLastInParent && isWritten(block.tail!.ins) && !block.tail!.del;
}

/** Whether all that a paragraph holds was inserted as a tracked change. */
export function isAllInserted(paragraph: ParagraphNode): boolean {
  return [...paragraph.stableChildren].every((child) => child.ins || child.isSentinel || !isTrackable(child));
}

/** Whether another author has written in what the user has inserted, or has brought that field up to date. */
function hasOthersInside(node: ModelTreeNode): boolean {
  const field = ComplexFieldEndIdentity.is(node) ? partnerOf(node) : node;
  if (!(field instanceof ComputedField && isClosedField(field)) && node.isLeaf) return false;
  const [first, last] = field instanceof ComputedField ? [field, field.end] : [node.head!, node.tail!];
  return [...nodesBetween(first, last)].some(({ ins }) => ins && !isOwn(ins));
}

/** Properties as plain data without the names of types. */
function dataOf(properties: ModelNode | Snapshot | undefined): Snapshot {
  return (essenceOf(toData(properties)) ?? {}) as Snapshot;
}

/** What the plain operations would make of some data. */
function changed(data: Snapshot, changes: Snapshot, merge: boolean): Snapshot {
  const result = { ...data };
  for (const [key, value] of Object.entries(changes)) {
    result[key] = merge && isPlainObject(value) ? changed(data[key] ?? {}, value, true) : value;
  }
  return dataOf(result);
}
