import { AtomMap, event, observable } from "@zorvy/signals";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { type RevisionDisplay, RevisionDisplayMode, revisionDisplays } from "./RevisionDisplayMode.ts";
import type { RevisionNode } from "./RevisionNode.ts";

/** The tracked changes of a document, and how they are shown. */
export class DocumentRevisions {
  readonly #revisions = new AtomMap<string, RevisionNode>();

  @observable.ref accessor mode: RevisionDisplayMode = RevisionDisplayMode.AllMarkup;
  @observable.ref accessor insertionsCount = 0;
  @observable.ref accessor deletionsCount = 0;

  readonly onAdd = event<RevisionNode>();
  readonly onRemove = event<RevisionNode>();
  /** Something about a node, or next to it, is different: it was put elsewhere, or its revision changed. */
  readonly onInvalidate = event<ModelTreeNode>();

  /** What the mode means for the display. */
  get display(): RevisionDisplay {
    return revisionDisplays[this.mode];
  }

  /** Whether the displayed tree differs from the stored one. */
  get altersStructure(): boolean {
    const { hidesInsertions, hidesDeletions } = this.display;
    return (hidesInsertions && this.insertionsCount > 0) || (hidesDeletions && this.deletionsCount > 0);
  }

  /** All revisions with their ids, in the order in which they came. */
  get revisions(): Iterable<readonly [string, RevisionNode]> {
    return this.#revisions.entries();
  }

  has(id: string): boolean {
    return this.#revisions.has(id);
  }

  getRevisionById(id: string): RevisionNode | undefined {
    return this.#revisions.get(id);
  }

  /** Registers a revision; one that had the same id is no longer found. */
  add(revision: RevisionNode): void {
    const known = this.#revisions.get(revision.id);
    if (known !== revision) {
      if (known) this.#count(known, -1);
      this.#count(revision, 1);
    }
    this.#revisions.set(revision.id, revision);
    this.onAdd.fire(revision);
  }

  remove(revision: RevisionNode): void {
    this.onRemove.fire(revision);
    // A revision with the same id may have taken its place.
    if (this.#revisions.get(revision.id) !== revision) return;
    this.#revisions.delete(revision.id);
    this.#count(revision, -1);
  }

  invalidate(node: ModelTreeNode): void {
    this.onInvalidate.fire(node);
  }

  /** A revision as the reader sees it: the value itself while tracked changes are shown, otherwise nothing. */
  forDisplay<T>(revision: T): T | undefined {
    return this.display.showsMarkup ? revision : undefined;
  }

  #count(revision: RevisionNode, by: number): void {
    if (revision._typeName === "InsRevisionNode") this.insertionsCount += by;
    else if (revision._typeName === "DelRevisionNode") this.deletionsCount += by;
  }
}
