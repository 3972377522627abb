import { type StopCounter, stopCounter, type Task } from "@zorvy/utils";
import type { TypedElement } from "@zorvy/xsd-types";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { BookmarksTransformer } from "../../model/inline/BookmarksTransformer.ts";
import { writeRun } from "../../model/ParagraphNode/writeRun.ts";
import type { RevisionAuthor } from "../../model/revisions/isSameRevision.ts";
import { blockWriters, inlineWriters, runChildWriters } from "../elementTransforms.ts";

export interface ExportOptions {
  /** Says when the export pauses. */
  stopCounter?: StopCounter;
}

/** What all functions that write one document share. */
export class ExportContext {
  readonly stopCounter: StopCounter;
  readonly bookmarksTransformer = new BookmarksTransformer();
  readonly revisionsTransformer = new RevisionsTransformer();
  readonly peopleTransformer = new PeopleTransformer();

  constructor(options: ExportOptions = {}) {
    this.stopCounter = options.stopCounter ?? stopCounter();
  }

  /** Writes the children of a node that holds paragraphs. */
  *writeBlocks(parent: ModelTreeNode): Task<TypedElement[]> {
    const elements: TypedElement[] = [];
    for (let node = parent.head!.nextSibling!; node !== parent.tail; node = node.nextSibling!) {
      if (this.stopCounter.incStopCounter()) yield;
      const element = yield* this.writeBlock(node, elements);
      if (element) elements.push(element);
    }
    return elements;
  }

  /** Nothing for a node that leaves no trace in files. `siblings` are the elements that it is going to stand among. */
  *writeBlock(node: ModelTreeNode, siblings: TypedElement[] = []): Task<TypedElement | undefined> {
    const written = blockWriters[node._typeName]?.(node, this, siblings);
    return written && "next" in written ? yield* written as Task<TypedElement | undefined> : written;
  }

  /** Writes a child of a paragraph. */
  writeInline(node: ModelTreeNode, siblings: TypedElement[]): TypedElement | TypedElement[] | undefined {
    const name = node._typeName;
    const child = runChildWriters[name]?.(node, this, siblings);
    return child ? writeRun(node, child, this) : inlineWriters[name]?.(node, this, siblings);
  }

  /** Ends a body, a header, a footer or a comment. */
  closeStory(): void {
    this.bookmarksTransformer.closeStory();
  }
}

/** Gives out the numbers of tracked changes. */
class RevisionsTransformer {
  #next = 0;

  nextId(): number {
    return this.#next++;
  }
}

/** Knows by which names authors stand in the file. */
class PeopleTransformer {
  registerAuthorAndGetUniqueName({ name }: RevisionAuthor): string {
    return name;
  }
}
