import { AtomMap, action, event, observable } from "@zorvy/signals";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { currentMoment, stampChange } from "../../common/modelClock.ts";
import { type RevisionDisplay, RevisionDisplayMode, revisionDisplays } from "./RevisionDisplayMode.ts";
import type { RevisionNode } from "./RevisionNode.ts";
import { DelRevisionNode, InsRevisionNode } from "./revisionNodes.ts";
import { TableRevisions } from "./TableRevisions.ts";

/** The tracked changes of a document, and how they are shown. */
export class DocumentRevisions implements RevisionDisplay {
  readonly #revisions = new AtomMap<string, RevisionNode>();
  readonly tableRevisions = new TableRevisions();

  @observable.ref accessor #mode: RevisionDisplayMode = RevisionDisplayMode.AllMarkup;
  @observable.ref accessor insertionsCount = 0;
  @observable.ref accessor deletionsCount = 0;

  readonly onAdd = event<RevisionNode>();
  /** A revision is about to go. */
  readonly onRemove = event<RevisionNode>();
  /** Something about a node, or next to it, is different: it was put elsewhere, or its revision changed. */
  readonly onInvalidate = event<ModelTreeNode>();
  /** The mode is another one, or `altersStructure` may have changed. */
  readonly onDisplayChange = event();

  /** The moment of the last change of mode, for caches of what the reader sees: see `lookNow`. */
  displayChangedAt = currentMoment();

  get mode(): RevisionDisplayMode {
    return this.#mode;
  }
  set mode(mode: RevisionDisplayMode) {
    if (mode !== this.#mode) this.#show(mode);
  }

  /** Observers see the new mode only when the displayed tree has followed. */
  @action
  #show(mode: RevisionDisplayMode): void {
    this.#mode = mode;
    this.displayChangedAt = stampChange();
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

  /** A revision as the reader sees it: the value itself while tracked changes are shown, otherwise nothing. */
  forDisplay<T>(revision: T): T | undefined {
    return this.showsMarkup ? revision : undefined;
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
    // A revision with the same id may have taken its place.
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
