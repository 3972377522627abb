import { compareStructural } from "@zorvy/signals";
import { isPlainObject } from "@zorvy/utils";
import {
  type CommentNode,
  CommentRangeIdentity,
  type DataOf,
  type DataPath,
  getValueAt,
  hasVisibleContent,
  headerFooterKinds,
  ModelNode,
  type ModelTreeNode,
  markersOfSecondHalf,
  modelNodeRegistry,
  ParagraphIdentity,
  type ParagraphNode,
  type ParagraphStylingProps,
  type Relationship,
  type RunStylingProps,
  SectionIdentity,
  type SectionNode,
  type Snapshot,
  type TableCellNode,
  type TableCellStylingProps,
  type TableNode,
  type TableRowNode,
  type TableRowStylingProps,
  type TableStylingProps,
  TextIdentity,
  type TextNode,
  UnsupportedTreeNode,
} from "@zorvy/zizove";
import { createDeletion, createUnion } from "../instructions/applyInstruction.ts";
import { REMOVED, TreeOp } from "../instructions/Instruction.ts";
import { createRemoval, isEmptyData, normalizeData, ownDataOf, toData } from "../instructions/snapshots.ts";
import { commandManager } from "./CommandManager.ts";
import { canJoinTexts, isSameData } from "./canJoinTexts.ts";
import { type ControlEdges, controlsAround, otherControlEdgeOf } from "./controlsAround.ts";
import { findUndeletions } from "./findUndeletions.ts";
import { isBlankSection } from "./isBlankSection.ts";
import { findMarkerDestination, isStartMarker, markersIn, otherMarkerOf } from "./markers.ts";
import { moveThreadToCopy } from "./threadCopies.ts";

/**
 * The side of the target on which a node is inserted. Among the children of a parent, "next" is first and "prev" is
 * last.
 */
export type Side = "next" | "prev";

/** What a section keeps when the section break before it is deleted. */
export interface SectionJoin {
  /** Whether it keeps its page setup, headers and footers. */
  readonly keepsPages?: boolean;
  /** Whether it keeps its first page and page number settings, even if it is empty. */
  readonly keepsBeginning?: boolean;
}

/**
 * The operations that commands edit the document with. They are applied at once. One that wouldn't change anything has
 * no effect.
 */
export type EditOperations = Omit<PlainCommands, "tidy">;

const ownStyles = ["styles", "ownStyles"];

/** The operations without change tracking. Only the most basic ones pass instructions to the command manager. */
export class PlainCommands {
  get #touched(): Set<ModelTreeNode> {
    return commandManager.running.touched;
  }

  get #arrived(): Set<ModelTreeNode> {
    return commandManager.running.arrived;
  }

  /**
   * Inserts a new node with its descendants next to `target`, or moves a node that is in the document already. Returns
   * the node.
   */
  addToElement<Node extends ModelTreeNode>(target: ModelTreeNode, node: Node, side: Side = "next"): Node {
    if (node.hasRoot) return this.moveToElement(target, node, side);
    commandManager.handle([TreeOp.Insert, previousAt(target, side)._id, toData(node)]);
    this.#touched.add(node);
    this.#arrived.add(node);
    return node;
  }

  insertChildElement<Node extends ModelTreeNode>(parent: ModelTreeNode, node: Node, side: Side = "next"): Node {
    return this.addToElement(endAt(parent, side), node, side);
  }

  /** Moves a node next to `target`, and returns it. */
  moveToElement<Node extends ModelTreeNode>(target: ModelTreeNode, node: Node, side: Side = "next"): Node {
    const previous = previousAt(target, side);
    if (previous === node || previous.nextSibling === node) return node;
    this.#touched.add(node.nextSibling!).add(node);
    this.#arrived.add(node);
    commandManager.handle([TreeOp.Move, node._id, previous._id]);
    return node;
  }

  moveToChildElement<Node extends ModelTreeNode>(parent: ModelTreeNode, node: Node, side: Side = "next"): Node {
    return this.moveToElement(endAt(parent, side), node, side);
  }

  /**
   * Deletes a node with its descendants. If a link, field, bookmark or comment range begins or ends in the node, the
   * marker outside is deleted with it or the marker inside is moved out, so that none is left without its counterpart.
   * A comment thread is deleted with its range, unless it has a copy elsewhere.
   */
  deleteElement(node: ModelTreeNode): void {
    let marks = markersIn(node);
    const going = new Set(marks);
    for (const mark of going) {
      if (mark === node || !CommentRangeIdentity.is(mark) || !going.has(mark.end)) continue;
      if (moveThreadToCopy(mark, this, going)) marks = markersIn(node);
    }
    const inside = new Set(marks);
    const threads: CommentNode[] = [];
    const partners: ModelTreeNode[] = [];
    // Start markers are moved before the node, end markers after it, in an order that preserves their nesting.
    for (const mark of [...marks.filter(isStartMarker).reverse(), ...marks.filter((mark) => !isStartMarker(mark))]) {
      const otherMarker = otherMarkerOf(mark);
      const isOutside = otherMarker !== undefined && !inside.has(otherMarker);
      if (isOutside && mark !== node) {
        this.moveToElement(...findMarkerDestination(mark, otherMarker, node));
        continue;
      }
      if (isOutside) partners.push(otherMarker);
      const start = isStartMarker(mark) ? mark : isOutside ? otherMarker : undefined;
      if (CommentRangeIdentity.is(start) && start.hasComment) threads.push(start.comment);
    }
    for (const doomed of [node, ...partners]) {
      this.#touched.add(doomed.prevSibling!).add(doomed.nextSibling!);
      commandManager.handle(createDeletion(doomed));
    }
    for (const comment of threads) {
      for (const id of [...comment.answerComments.keys(), comment._id]) {
        this.setNodeAsProperty(commandManager.document, undefined, ["comments", "collection", id]);
      }
    }
  }

  /** Deletes the cells of a table column. While changes are tracked, either all of them are kept as deleted or none. */
  deleteColumn(cells: readonly TableCellNode[]): void {
    for (const cell of cells) this.deleteElement(cell);
  }

  /**
   * Splits the parent of a node before that node, and returns the second half. The second half keeps the old end node,
   * and the first one gets a new one. `data` and `tailData` are merged into the second half and its end node.
   */
  splitElement(node: ModelTreeNode, data: Snapshot = {}, tailData: Snapshot = {}): ModelTreeNode {
    const first = node.parent!;
    const { tail } = first;
    const controls = ParagraphIdentity.is(first) ? controlsAround(node) : [];
    commandManager.split(node);
    const second = first.nextSibling!;
    this.updateElement(tail!, { ins: undefined, del: undefined, unsupported: { __marks: undefined } });
    const { __lastParagraph } = first.unsupported;
    this.updateElement(first, { unsupported: { __isAdded: undefined, __lastParagraph: undefined } });
    this.updateElement(second, { unsupported: { __lastParagraph } });
    this.updateElement(second, data);
    this.updateElement(second.tail!, tailData);
    for (const control of controls) this.#divideControl(control, first, second);
    return second;
  }

  /** In a file, an inline content control can't span two paragraphs, so it is divided into one for each. */
  #divideControl([start, end]: ControlEdges, first: ModelTreeNode, second: ModelTreeNode): void {
    const { opens, closes } = markersOfSecondHalf(start);
    this.insertChildElement(
      first,
      UnsupportedTreeNode.new({ unsupported: { __closes: end.unsupported.__closes } }),
      "prev",
    );
    this.insertChildElement(second, UnsupportedTreeNode.new({ unsupported: opens }));
    this.setNodeAsProperty(end, closes.__closes, ["unsupported", "__closes"]);
  }

  /** Joins the content controls that were divided between two paragraphs, after these were joined. */
  #joinControls(end: ModelTreeNode, start: ModelTreeNode): void {
    const { __closes } = end.unsupported;
    const [first, last] =
      __closes && start.unsupported.__opens ? [otherControlEdgeOf(end), otherControlEdgeOf(start)] : [];
    if (
      !first ||
      !last ||
      !isSameData(markersOfSecondHalf(first).opens.__opens.element, start.unsupported.__opens!.element)
    )
      return;
    const [before, after] = [end.prevSibling!, start.nextSibling!];
    this.setNodeAsProperty(last, __closes, ["unsupported", "__closes"]);
    for (const edge of [end, start]) this.deleteElement(edge);
    if (after !== last) this.#joinControls(before, after);
  }

  /**
   * Joins a paragraph or section with the next one. A paragraph keeps its formatting unless it is empty. For sections,
   * the page setup of the next one applies to both.
   */
  joinWithNext(node: ParagraphNode | SectionNode, options?: SectionJoin): void {
    const next = node.nextSibling!;
    if (ParagraphIdentity.is(node) && !hasVisibleContent(node)) {
      while (node.hasContent) this.moveToChildElement(next, node.tail!.prevSibling!);
      this.deleteElement(node);
      return;
    }
    const end = createReplacement(node.tail!, next.tail!);
    const [left, right] = [node.tail!.prevSibling!, next.head!.nextSibling!];
    if (SectionIdentity.is(node)) this.#joinPages(node, next as SectionNode, options);
    this.#touched.add(node.tail!.prevSibling!);
    if (this.#arrived.has(next)) for (const child of next.stableChildren) this.#arrived.add(child);
    commandManager.handle(createUnion(node));
    this.updateElement(node.tail!, end, false);
    if (ParagraphIdentity.is(node)) this.#joinControls(left, right);
  }

  #joinPages(section: SectionNode, next: SectionNode, { keepsPages, keepsBeginning }: SectionJoin = {}): void {
    const { header, footer, tail, type, titlePg, pgNumType, _typeName, ...pages } = createReplacement(section, next);
    const references = { header: normalizeData(header) ?? {}, footer: normalizeData(footer) ?? {} };
    if (keepsPages) {
      const { nextSibling: following } = next;
      // The following section inherited its missing headers and footers from `next`, so it gets its own references to
      // them.
      if (SectionIdentity.is(following))
        for (const kind of headerFooterKinds)
          this.updateElement(following, { [kind]: { ...references[kind], ...toData(following[kind]) } });
      return;
    }
    // `next` inherited its missing headers and footers from this section.
    this.updateElement(section, references);
    this.updateElement(section, pages, false);
    // The settings of the first page and page number belong to the text at the start of a section.
    if (!keepsBeginning && isBlankSection(section)) this.updateElement(section, { titlePg, pgNumType }, false);
  }

  /**
   * Sets members of a node, or of the record at `path` in it; `undefined` removes a member. If `merge` is true, nested
   * records keep the members that `data` doesn't contain; otherwise they are replaced.
   */
  updateElement<Node extends ModelTreeNode>(node: Node, data: Snapshot, merge = true, path: DataPath = []): Node {
    for (const [key, value] of Object.entries(data)) {
      if (key === "_typeName") continue;
      const inner = [...path, key];
      if (!merge || !isPlainObject(value)) this.setNodeAsProperty(node, value, inner);
      else if (getValueAt(node, inner) !== undefined) this.updateElement(node, value, true, inner);
      else if (normalizeData(value) !== undefined) this.setNodeAsProperty(node, value, inner);
    }
    return node;
  }

  /** Sets the value at `path`, which can be a node such as a style, list or comment; `undefined` removes it. */
  setNodeAsProperty(context: ModelTreeNode, value: unknown, path: DataPath): void {
    const data = toData(value);
    const current = getValueAt(context, path);
    if (current === undefined ? data === REMOVED : !(value instanceof ModelNode) && isSame(current, data)) return;
    commandManager.handle([TreeOp.Update, context._id, path, data]);
    if (TextIdentity.is(context)) this.#touched.add(context);
    if (path[0] === "del" && data === REMOVED) this.#arrived.add(context);
  }

  insertText(node: TextNode, offset: number, text: string): TextNode {
    if (text) commandManager.handle([TreeOp.InsertText, node._id, offset, text]);
    this.#arrived.add(node);
    return node;
  }

  deleteText(node: TextNode, offset: number, length: number): TextNode {
    if (length) commandManager.handle([TreeOp.DeleteText, node._id, offset, length]);
    if (!node.length) this.#touched.add(node);
    return node;
  }

  /**
   * Splits a text, and returns the second part. If the formatting of both is still equal when the command ends, they
   * are joined again.
   */
  splitText(node: TextNode, offset: number): TextNode {
    commandManager.handle([TreeOp.SplitText, node._id, modelNodeRegistry.getNextId("halfText"), offset]);
    const second = node.nextSibling as TextNode;
    this.#touched.add(node).add(second);
    return second;
  }

  /** Sets the direct formatting of text, a picture or a paragraph mark. */
  updateRunStyles(node: ModelTreeNode, rPr: DataOf<RunStylingProps>, merge = true): void {
    this.#updateOwnStyles(node, "rPr", rPr, merge);
  }

  /** Replaces the direct character formatting of a node. */
  resetRunStyles(node: ModelTreeNode, rPr?: DataOf<RunStylingProps>): void {
    this.setNodeAsProperty(node, rPr && normalizeData(rPr) && rPr, [...ownStyles, "rPr"]);
    this.setNodeAsProperty(node, undefined, [...ownStyles, "change"]);
  }

  updateParagraphStyles(paragraph: ParagraphNode, pPr: DataOf<ParagraphStylingProps>, merge = true): void {
    this.#updateOwnStyles(paragraph, "pPr", pPr, merge);
  }

  updateTableStyles(table: TableNode, tblPr: DataOf<TableStylingProps>, merge = true): void {
    this.#updateOwnStyles(table, "tblPr", tblPr, merge);
  }

  updateTableRowStyles(row: TableRowNode, trPr: DataOf<TableRowStylingProps>, merge = true): void {
    this.#updateOwnStyles(row, "trPr", trPr, merge);
  }

  updateTableCellStyles(cell: TableCellNode, tcPr: DataOf<TableCellStylingProps>, merge = true): void {
    this.#updateOwnStyles(cell, "tcPr", tcPr, merge);
  }

  updateSectionProperties(section: SectionNode, properties: DataOf<SectionNode>, merge = true): void {
    this.updateElement(section, properties, merge);
    this.#overrule(section, properties, merge, ["change", "diff"]);
  }

  updateTableGrid(table: TableNode, grid: readonly number[]): void {
    this.setNodeAsProperty(table, grid, ["grid"]);
    // The widths stored by a revision belong to the previous columns.
    this.setNodeAsProperty(table, undefined, ["orignialGrid"]);
  }

  /** Adds or replaces a relationship of the document, a header or a footer. */
  updateRelationship(root: ModelTreeNode, relationship: Relationship): void {
    this.setNodeAsProperty(root, relationship, ["rels", "collection", relationship.id]);
  }

  #updateOwnStyles(node: ModelTreeNode, group: string, properties: Snapshot, merge: boolean): void {
    const path = [...ownStyles, group];
    this.updateElement(node, properties, merge, path);
    for (const record of [...Object.keys(properties).map((key) => [...path, key]), path]) {
      if (isEmptyData(getValueAt(node, record))) this.setNodeAsProperty(node, undefined, record);
    }
    this.#overrule(node, properties, merge, [...ownStyles, "change", "diff", group]);
  }

  /** Removes the same properties from the node's formatting revision, because they would override the new values. */
  #overrule(node: ModelTreeNode, properties: Snapshot, merge: boolean, diffPath: DataPath): void {
    if (getValueAt(node, diffPath) === undefined) return;
    for (const [key, value] of Object.entries(properties)) {
      const path = [...diffPath, key];
      if (merge && isPlainObject(value) && isPlainObject(getValueAt(node, path)))
        this.#overrule(node, value, true, path);
      else this.setNodeAsProperty(node, undefined, path);
    }
  }

  /**
   * Runs at the end of a command: removes empty text nodes and joins neighbours with equal formatting. Also restores a
   * row, column or table that is marked as deleted if text was inserted into it.
   */
  tidy(): void {
    for (const node of this.#arrived) {
      this.#arrived.delete(node);
      if (node.destroyed || !node.hasRoot) continue;
      for (const [part, del] of findUndeletions(node)) this.setNodeAsProperty(part, del, ["del"]);
    }
    for (const node of this.#touched) {
      this.#touched.delete(node);
      if (!TextIdentity.is(node) || node.destroyed || !node.hasRoot) continue;
      if (!node.length) this.deleteElement(node);
      else {
        if (canJoinTexts(node, node.nextSibling!)) commandManager.handle(createUnion(node));
        if (canJoinTexts(node.prevSibling!, node)) commandManager.handle(createUnion(node.prevSibling!));
      }
    }
  }
}

function previousAt(target: ModelTreeNode, side: Side): ModelTreeNode {
  return side === "next" ? target : target.prevSibling!;
}

function endAt(parent: ModelTreeNode, side: Side): ModelTreeNode {
  return side === "next" ? parent.head! : parent.tail!;
}

/** Returns the members that have to be set to give a node the same data as `model`. */
function createReplacement(node: ModelTreeNode, model: ModelTreeNode): Snapshot {
  return { ...createRemoval(Object.keys(ownDataOf(node))), ...ownDataOf(model) };
}

function isSame(current: unknown, data: unknown): boolean {
  return data !== REMOVED && compareStructural(normalizeData(toData(current)), normalizeData(data));
}
