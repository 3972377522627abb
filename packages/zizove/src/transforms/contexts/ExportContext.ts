import { type StopCounter, stopCounter, type Task } from "@zorvy/utils";
import type { TypedElement } from "@zorvy/xsd-types";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { BoundData } from "../../elements/BoundData.ts";
import { wrapInBlockTags } from "../../elements/structuredTags.ts";
import { CommentsTransformer } from "../../model/comments/CommentsTransformer.ts";
import { RevisionCommentTransport } from "../../model/comments/RevisionCommentTransport.ts";
import { DrawingIds } from "../../model/drawings/DrawingIds.ts";
import { splitInstructionParagraphs } from "../../model/fields/transforms/instructionParagraphs.ts";
import { tocTagsOf } from "../../model/fields/transforms/tocTagsOf.ts";
import { isEmbeddedDocument } from "../../model/figures/embeddedDocuments.ts";
import { BookmarksTransformer } from "../../model/inline/BookmarksTransformer.ts";
import { PastedNotes } from "../../model/notes/PastedNotes.ts";
import { writeRun } from "../../model/paragraphs/writeRun.ts";
import { PeopleTransformer } from "../../model/people/PeopleTransformer.ts";
import { RevisionsTransformer } from "../../model/revisions/RevisionsTransformer.ts";
import type { TableNode } from "../../model/tables/TableNode.ts";
import { blockWriters, inlineWriters, runChildWriters, type WrittenElements } from "../elementTransforms.ts";
import type { ElementCache } from "./ElementCache.ts";

export interface ExportOptions {
  /** Determines when the export pauses. */
  stopCounter?: StopCounter;
  /**
   * Returns the displayed widths of a table's columns, which can grow with their text, or `undefined` if the table
   * keeps its widths.
   */
  columnWidthsOf?: (table: TableNode) => readonly number[] | undefined;
  /**
   * The elements that earlier exports of the same document have written. They are already encoded, so the result can be
   * saved, but not read as a tree.
   */
  elementCache?: ElementCache;
}

/** The state that all functions share while they write a document. */
export class ExportContext {
  readonly stopCounter: StopCounter;
  readonly bookmarksTransformer = new BookmarksTransformer();
  readonly revisionsTransformer = new RevisionsTransformer();
  readonly peopleTransformer = new PeopleTransformer();
  readonly commentsTransformer = new CommentsTransformer();
  readonly revisionCommentsTransformer = new RevisionCommentTransport();
  readonly drawingIds = new DrawingIds();
  readonly boundData = new BoundData();
  readonly broughtNotes = new PastedNotes();

  constructor(readonly options: ExportOptions = {}) {
    this.stopCounter = options.stopCounter ?? stopCounter();
  }

  /** Writes the children of a node that contains paragraphs. */
  *writeBlocks(parent: ModelTreeNode): Task<TypedElement[]> {
    const elements: TypedElement[] = [];
    for (let node = parent.head!.nextSibling!; node !== parent.tail; node = node.nextSibling!) {
      if (this.stopCounter.incStopCounter()) yield;
      elements.push(...(yield* this.writeBlock(node)));
    }
    return wrapInBlockTags(elements, this.boundData);
  }

  /**
   * Writes a node with `write`, or returns the element that an earlier export has kept for it. That element must not be
   * read or changed. `surroundings` must contain everything outside the node that the element depends on.
   */
  *writeOnce(
    node: ModelTreeNode,
    surroundings: string,
    write: () => Task<readonly TypedElement[]>,
  ): Task<readonly TypedElement[]> {
    const { elementCache: kept } = this.options;
    // Discussions, and the tags of a table of contents, can be added or removed without a change of the node.
    const isLinked = this.revisionCommentsTransformer.isIn(node) || tocTagsOf(node) !== undefined;
    if (!kept || isLinked) return yield* write();
    const known = kept.find(node, surroundings);
    if (known) return [known];
    const written = yield* write();
    return written.length === 1 ? [kept.keep(node, written[0]!, surroundings)] : written;
  }

  /** Writes a paragraph or any of its siblings. Returns an empty array for a node that isn't saved. */
  *writeBlock(node: ModelTreeNode): Task<readonly TypedElement[]> {
    const written = blockWriters[node._typeName]?.(node, this);
    const elements = toList(isTask(written) ? yield* written : written).flatMap((element) =>
      splitInstructionParagraphs(element, this.revisionsTransformer),
    );
    const tags = node.unsupported.__tags ?? tocTagsOf(node);
    return tags ? elements.map((element) => ({ ...element, __tags: tags })) : elements;
  }

  /** Writes a child of a paragraph. `writeParagraph` moves embedded documents out of their paragraphs. */
  writeInline(node: ModelTreeNode): TypedElement | TypedElement[] | undefined {
    const name = node._typeName;
    const child = runChildWriters[name]?.(node, this);
    if (!child) return inlineWriters[name]?.(node, this);
    return isEmbeddedDocument(child) ? child : writeRun(node, child, this);
  }
}

const nothing: readonly TypedElement[] = [];

function toList(written: WrittenElements): readonly TypedElement[] {
  return written === undefined ? nothing : Array.isArray(written) ? written : [written];
}

function isTask(written: WrittenElements | Task<WrittenElements>): written is Task<WrittenElements> {
  return written !== undefined && "next" in written;
}
