import type { ContentFile } from "@zorvy/core-contracts";
import { type StopCounter, stopCounter, type Task, VError } from "@zorvy/utils";
import type { TypedElement } from "@zorvy/xsd-types";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { unwrapBlockTags } from "../../elements/structuredTags.ts";
import { CommentsBuilder } from "../../model/comments/CommentsBuilder.ts";
import type { DocumentNode } from "../../model/document/DocumentNode.ts";
import { ComplexFieldStack } from "../../model/fields/transforms/ComplexFieldStack.ts";
import { extractFieldMarks } from "../../model/fields/transforms/extractFieldMarks.ts";
import { joinInstructionParagraphs } from "../../model/fields/transforms/instructionParagraphs.ts";
import { BookmarksBuilder } from "../../model/inline/BookmarksBuilder.ts";
import { ensureLastParagraph } from "../../model/paragraphs/ensureLastParagraph.ts";
import { RevisionsBuilder } from "../../model/revisions/RevisionsBuilder.ts";
import { blockReaders, inlineReaders, runChildReaders } from "../elementTransforms.ts";
import { readUnsupportedNode, readUnsupportedRunChild } from "../unsupportedTransforms.ts";

/** Stops an import with `forceThrowError`, which only accepts content that the program can edit. */
class UnsupportedContentError extends VError {
  override name = "UnsupportedContentError";
}

export interface ImportOptions {
  /** Determines when the import pauses. */
  stopCounter?: StopCounter;
  /**
   * Whether content that the program can't edit stops the import with an `UnsupportedContentError`. Otherwise it is
   * kept.
   */
  forceThrowError?: boolean;
  /** Receives whether there is such content that a user would miss. */
  unsupportedNodesTracker?: { detected: boolean };
  /**
   * Whether a cell that spans several columns gets no further cells for the other columns. Such a model can only be
   * used to write a chunk, which adds these cells.
   */
  compactGridSpans?: boolean;
  /** Whether parts are released after their last use, to save memory. The package can't be saved afterwards. */
  releasesParts?: boolean;
  /**
   * Whether a table of contents without a content control gets one when it is saved. Other programs need it to offer an
   * update of the table.
   */
  wrapTocInSdt?: boolean;
}

/**
 * The state that all functions share while they read a document: the current part, and the builders for content that
 * spans several elements.
 */
export class ImportContext {
  readonly stopCounter: StopCounter;
  readonly bookmarksBuilder = new BookmarksBuilder();
  readonly complexFieldsStack = new ComplexFieldStack();
  readonly revisionsBuilder = new RevisionsBuilder();
  readonly commentsBuilder = new CommentsBuilder();
  /** The document that is being created. */
  root!: DocumentNode;

  constructor(
    /** The part that is being read. Relationship ids refer to the relationships of this part. */
    public file: ContentFile,
    readonly options: ImportOptions = {},
  ) {
    this.stopCounter = options.stopCounter ?? stopCounter();
  }

  /** Returns a context for another part or with other settings. The builders are shared. */
  produce(overrides: Partial<ImportContext>): ImportContext {
    return Object.assign(Object.create(ImportContext.prototype), this, overrides);
  }

  /**
   * Returns the blocks among some elements without the tags around them. Paragraphs that are displayed as one are
   * joined.
   */
  blocksOf(elements: readonly TypedElement[]): readonly TypedElement[] {
    return joinInstructionParagraphs(unwrapBlockTags(elements));
  }

  /** Reads paragraphs and their siblings from last to first, and inserts them at the start of the parent. */
  *readBlocks(elements: readonly TypedElement[], parent: ModelTreeNode): Task<void> {
    const blocks = this.blocksOf(elements);
    for (let index = blocks.length - 1; index >= 0; index--) {
      if (this.stopCounter.incStopCounter()) yield;
      yield* this.readBlock(blocks[index]!, parent);
    }
  }

  *readBlock(element: TypedElement, parent: ModelTreeNode): Task<void> {
    const read = blockReaders.find(element) ?? readUnsupportedNode;
    const result = read(element, parent, this);
    if (!result) return;
    if ("next" in result) yield* result;
    else parent.prepend(result);
  }

  /**
   * Reads text that is displayed but never written. Fields, bookmarks and comments of the surrounding text don't extend
   * into it.
   */
  *readDisplayedBlocks(elements: readonly TypedElement[], parent: ModelTreeNode, file = this.file): Task<void> {
    const context = new ImportContext(file, { stopCounter: this.stopCounter });
    context.root = this.root;
    yield* context.readBlocks(elements, parent);
    ensureLastParagraph(parent);
    context.closeStory();
  }

  /** Reads runs and their siblings from last to first, and inserts them at the start of the paragraph. */
  readInlines(elements: readonly TypedElement[], paragraph: ModelTreeNode): void {
    const folded = extractFieldMarks(elements);
    for (let index = folded.length - 1; index >= 0; index--) {
      const element = folded[index]!;
      const node = (inlineReaders.find(element) ?? readUnsupportedNode)(element, paragraph, this);
      if (!node) continue;
      paragraph.prepend(node);
      this.revisionsBuilder.markWithCurrentRunRevisions(node);
    }
  }

  /** Creates the nodes of an element in a run. The caller inserts them into the paragraph, the last one first. */
  readRunChild(element: TypedElement, paragraph: ModelTreeNode): ModelTreeNode | ModelTreeNode[] | undefined {
    return (runChildReaders.find(element) ?? readUnsupportedRunChild)(element, paragraph, this);
  }

  /** Creates a node that stores an element unchanged. For readers that can't read a certain element. */
  keep(element: TypedElement): ModelTreeNode {
    return readUnsupportedNode(element, undefined, this);
  }

  /** Like `keep`, for an element in a run. The node gets the formatting of the run. */
  keepRunChild(element: TypedElement): ModelTreeNode {
    return readUnsupportedRunChild(element, undefined, this);
  }

  /** Records that there is content that a user can't edit and would miss. */
  noteSignificantUnsupported(): void {
    const tracker = this.options.unsupportedNodesTracker;
    if (tracker) tracker.detected = true;
  }

  /** Stops the import if it doesn't accept unsupported content. */
  refuseIfStrict(message: string): void {
    if (this.options.forceThrowError) throw new UnsupportedContentError(message);
  }

  /** Must be called at the end of the body, a header, a footer or a comment. Closes all open bookmarks and fields. */
  closeStory(): void {
    this.bookmarksBuilder.cleanupPlaceholders();
    this.complexFieldsStack.cleanup();
  }
}
