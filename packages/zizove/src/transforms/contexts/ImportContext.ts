import type { ContentFile } from "@zorvy/core-contracts";
import { type StopCounter, stopCounter, type Task, VError } from "@zorvy/utils";
import type { TypedElement } from "@zorvy/xsd-types";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { unwrapBlocks } from "../../elements/structuredTags.ts";
import { CommentsBuilder } from "../../model/comments/CommentsBuilder.ts";
import type { DocumentNode } from "../../model/document/DocumentNode.ts";
import { ComplexFieldStack } from "../../model/fields/transforms/ComplexFieldStack.ts";
import { foldFields } from "../../model/fields/transforms/foldFields.ts";
import { joinInstructionParagraphs } from "../../model/fields/transforms/instructionParagraphs.ts";
import { BookmarksBuilder } from "../../model/inline/BookmarksBuilder.ts";
import { endWithParagraph } from "../../model/paragraphs/endWithParagraph.ts";
import { RevisionsBuilder } from "../../model/revisions/RevisionsBuilder.ts";
import { blockReaders, inlineReaders, runChildReaders } from "../elementTransforms.ts";
import { readUnsupportedNode, readUnsupportedRunChild } from "../unsupportedTransforms.ts";

/** Ends an import that was told to take nothing but what the program can edit. */
class UnsupportedContentError extends VError {
  override name = "UnsupportedContentError";
}

export interface ImportOptions {
  /** Says when the import pauses. */
  stopCounter?: StopCounter;
  /** Content that the program can't edit ends the import with an `UnsupportedContentError`. Else it is kept. */
  forceThrowError?: boolean;
  /** Learns whether there was such content that a user would miss. */
  unsupportedNodesTracker?: { detected: boolean };
  /**
   * A cell over several columns gets no cells for the others. Such a model is only good for writing a chunk, which has
   * them.
   */
  compactGridSpans?: boolean;
  /** Parts are forgotten after their last use, which saves memory. Such a package can't be written any more. */
  releasesParts?: boolean;
  /** Tables of contents that stand in no tag are saved in the one by which other programs offer to update them. */
  wrapTocInSdt?: boolean;
}

/** What all functions that read one document share: where they are, and what spans several elements. */
export class ImportContext {
  readonly stopCounter: StopCounter;
  readonly bookmarksBuilder = new BookmarksBuilder();
  readonly complexFieldsStack = new ComplexFieldStack();
  readonly revisionsBuilder = new RevisionsBuilder();
  readonly commentsBuilder = new CommentsBuilder();
  /** The document that is being made. */
  root!: DocumentNode;

  constructor(
    /** The part that is being read. Relationship ids are those of this part. */
    public file: ContentFile,
    readonly options: ImportOptions = {},
  ) {
    this.stopCounter = options.stopCounter ?? stopCounter();
  }

  /** A context for another part, or with other settings. What spans several elements is shared. */
  produce(overrides: Partial<ImportContext>): ImportContext {
    return Object.assign(Object.create(ImportContext.prototype), this, overrides);
  }

  /** The blocks among some elements, out of the tags around them. Paragraphs that are shown as one are one. */
  blocksOf(elements: readonly TypedElement[]): readonly TypedElement[] {
    return joinInstructionParagraphs(unwrapBlocks(elements));
  }

  /** Reads what stands among paragraphs, backwards, and puts it in front of what the parent holds. */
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
   * Reads text that is shown but never written. No field, bookmark or comment of the text around it reaches into it.
   */
  *readShownBlocks(elements: readonly TypedElement[], parent: ModelTreeNode, file = this.file): Task<void> {
    const context = new ImportContext(file, { stopCounter: this.stopCounter });
    context.root = this.root;
    yield* context.readBlocks(elements, parent);
    endWithParagraph(parent);
    context.closeStory();
  }

  /** Reads what stands among runs, backwards, and puts it in front of what the paragraph holds. */
  readInlines(elements: readonly TypedElement[], paragraph: ModelTreeNode): void {
    const folded = foldFields(elements);
    for (let index = folded.length - 1; index >= 0; index--) {
      const element = folded[index]!;
      const node = (inlineReaders.find(element) ?? readUnsupportedNode)(element, paragraph, this);
      if (!node) continue;
      paragraph.prepend(node);
      this.revisionsBuilder.markWithCurrentRunRevisions(node);
    }
  }

  /** Makes the nodes of an element in a run. The run puts them into the paragraph, the last one first. */
  readRunChild(element: TypedElement, paragraph: ModelTreeNode): ModelTreeNode | ModelTreeNode[] | undefined {
    return (runChildReaders.find(element) ?? readUnsupportedRunChild)(element, paragraph, this);
  }

  /** Makes the node of an element that a reader knows but can't read. */
  keep(element: TypedElement): ModelTreeNode {
    return readUnsupportedNode(element, undefined, this);
  }

  /** Makes the node of such an element in a run, which takes the run's formatting. */
  keepRunChild(element: TypedElement): ModelTreeNode {
    return readUnsupportedRunChild(element, undefined, this);
  }

  /** Notes content that a user can't edit and would miss. */
  noteSignificantUnsupported(): void {
    const tracker = this.options.unsupportedNodesTracker;
    if (tracker) tracker.detected = true;
  }

  /** Ends an import that takes nothing unsupported. */
  refuseIfStrict(message: string): void {
    if (this.options.forceThrowError) throw new UnsupportedContentError(message);
  }

  /** Ends a body, a header, a footer or a comment: what was left open in it is closed. */
  closeStory(): void {
    this.bookmarksBuilder.cleanupPlaceholders();
    this.complexFieldsStack.cleanup();
  }
}
