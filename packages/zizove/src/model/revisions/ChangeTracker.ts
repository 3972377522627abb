import type { TypedElement } from "@zorvy/xsd-types";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { ExportContext } from "../../transforms/contexts/ExportContext.ts";
import { isSameAuthor, isSameRevision, structuralRevisionsOf } from "./isSameRevision.ts";
import type { RevisionNode } from "./RevisionNode.ts";
import {
  MOVE_ID_ATTRIBUTE,
  MOVE_NAME_ATTRIBUTE,
  revisionsToWrite,
  revisionTag,
  writeRunRevisionWrapper,
} from "./revisionElements.ts";

interface OpenWrapper {
  revision: RevisionNode;
  element: TypedElement;
}

/** Writes adjacent nodes that were inserted or deleted by the same change into a single element. */
export class ChangeTracker {
  /** The revision elements around the last node, outermost first. */
  #open: OpenWrapper[] = [];

  constructor(readonly context: ExportContext) {}

  /** Appends elements outside of any revision. The next node starts new revision elements. */
  appendBetween(written: readonly TypedElement[], paragraph: TypedElement[]): void {
    if (!written.length) return;
    this.#open = [];
    paragraph.push(...written);
  }

  /** Appends the elements of a node to the paragraph, within elements for its revisions. */
  append(node: ModelTreeNode, written: TypedElement | TypedElement[], paragraph: TypedElement[]): void {
    const { ins, del } = revisionsToWrite(node);
    const target = ins || del ? this.#openWrappers(node, paragraph) : paragraph;
    if (target === paragraph && this.#open.length) this.#open = [];
    if (Array.isArray(written)) target.push(...written);
    else target.push(written);
  }

  /** Returns the child list of the innermost revision element for a node. */
  #openWrappers(node: ModelTreeNode, paragraph: TypedElement[]): TypedElement[] {
    const open: OpenWrapper[] = [];
    let target = paragraph;
    let isShared = true;
    for (const [level, revision] of structuralRevisionsOf(node).entries()) {
      let wrapper = this.#open[level];
      isShared &&= wrapper !== undefined && isOneChange(wrapper.revision, revision, this.context);
      if (!isShared) {
        wrapper = { revision, element: writeRunRevisionWrapper(revision, this.context, open[0]?.element.author) };
        target.push(wrapper.element);
      }
      open.push(wrapper!);
      target = wrapper!.element.children!;
    }
    this.#open = open;
    return target;
  }
}

function isOneChange(a: RevisionNode, b: RevisionNode, context: ExportContext): boolean {
  const isInOneMove = [MOVE_ID_ATTRIBUTE, MOVE_NAME_ATTRIBUTE].every(
    (name) => a.unsupported[name] === b.unsupported[name],
  );
  if (revisionTag(a, context) !== revisionTag(b, context) || !isInOneMove) return false;
  if (isSameRevision(a, b)) return true;
  const id = a.unsupported.__id;
  return id !== undefined && id === b.unsupported.__id && isSameAuthor(a.author, b.author);
}
