import { AtomMap, action, event, observable } from "@zorvy/signals";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { currentTimestamp, recordChange } from "../../common/modelClock.ts";
import { type RevisionDisplay, RevisionDisplayMode, revisionDisplays } from "./RevisionDisplayMode.ts";
import type { RevisionNode } from "./RevisionNode.ts";
import { DelRevisionNode, InsRevisionNode } from "./revisionNodes.ts";
import { TableRevisions } from "./TableRevisions.ts";

/** The revisions of a document, and how they are displayed. */
export class DocumentRevisions implements RevisionDisplay {
  readonly #revisions = new AtomMap<string, RevisionNode>();
  readonly tableRevisions = new TableRevisions();

  @observable.ref accessor #mode: RevisionDisplayMode = RevisionDisplayMode.AllMarkup;
  @observable.ref accessor insertionsCount = 0;
  @observable.ref accessor deletionsCount = 0;

  readonly onAdd = event<RevisionNode>();
  /** Fired before a revision is removed. */
  readonly onRemove = event<RevisionNode>();
  /** Fired if a node or one of its siblings has moved, or if its revision has changed. */
  readonly onInvalidate = event<ModelTreeNode>();
  /** Fired if the mode has changed, or `altersStructure` may have. */
  readonly onDisplayChange = event();

  /** The timestamp of the last change of the mode, for caches of displayed data: see `takeTimestamp`. */
  displayChangedAt = currentTimestamp();

  get mode(): RevisionDisplayMode {
    return this.#mode;
  }
  set mode(mode: RevisionDisplayMode) {
    if (mode !== this.#mode) this.#show(mode);
  }

  /** An action, so that observers only run after the displayed tree has been updated. */
  @action
  #show(mode: RevisionDisplayMode): void {
    this.#mode = mode;
    this.displayChangedAt = recordChange();
    this.onDisplayChange.fire();
  }

  get appliesChanges(): boolean {
    return revisionDisplays[this.#mode].appliesChanges;
  }
  get hidesInsertions(): boolean {
    return revisionDisplays[this.#mode].hidesInsertions;
  }
  get hidesDeletions(): boolean {
    return revisionDisplays[this.#mode].hidesDeletions;
  }
  get showsMarkup(): boolean {
    return revisionDisplays[this.#mode].showsMarkup;
  }
  get showsRevisionCards(): boolean {
    return revisionDisplays[this.#mode].showsRevisionCards;
  }
  get isEditable(): boolean {
    return revisionDisplays[this.#mode].isEditable;
  }
  get isPreviewMode(): boolean {
    return revisionDisplays[this.#mode].isPreviewMode;
  }

  /** Whether the displayed tree differs from the stored one. */
  get altersStructure(): boolean {
    return (this.hidesInsertions && this.insertionsCount > 0) || (this.hidesDeletions && this.deletionsCount > 0);
  }

  /** Returns the revision while revisions are displayed, otherwise `undefined`. */
  forDisplay<T>(revision: T): T | undefined {
    return this.showsMarkup ? revision : undefined;
  }

  /** All revisions by id, in the order in which they were added. */
  get revisions(): Iterable<readonly [string, RevisionNode]> {
    return this.#revisions.entries();
  }

  has(id: string): boolean {
    return this.#revisions.has(id);
  }

  getRevisionById(id: string): RevisionNode | undefined {
    return this.#revisions.get(id);
  }

  /** Registers a revision. Replaces an existing one with the same id. */
  add(revision: RevisionNode): void {
    const known = this.#revisions.get(revision.id);
    this.#revisions.set(revision.id, revision);
    this.tableRevisions.add(revision);
    if (known !== revision) {
      if (known) this.#count(known, -1);
      this.#count(revision, 1);
    }
    this.onAdd.fire(revision);
  }

  remove(revision: RevisionNode): void {
    this.onRemove.fire(revision);
    this.tableRevisions.remove(revision);
    // Another revision may have replaced it with the same id.
    if (this.#revisions.get(revision.id) !== revision) return;
    this.#revisions.delete(revision.id);
    this.#count(revision, -1);
  }

  invalidate(node: ModelTreeNode): void {
    this.onInvalidate.fire(node);
  }

  @action
  #count(revision: RevisionNode, by: number): void {
    if (InsRevisionNode.is(revision)) this.insertionsCount += by;
    else if (DelRevisionNode.is(revision)) this.deletionsCount += by;
    else return;
    this.onDisplayChange.fire();
  }
}
