/*
 * Keeps an ordered list of groups current by collecting affected revisions in a loose set and
 * rebuilding only the groups they touch. Listeners on the document and committed commands feed
 * that set, and an update, run on reading or after a model change, empties it. Regrouping
 * dissolves the affected groups, gathers their revisions again by the grouping rules, passes old
 * ids on and merges the results in document order. A document is watched from the first read of
 * its groups, and switching to another discards everything but the id counter.
 */
import { actionTable } from "@zorvy/editor-shared";
import { computed, Initable, LazyAtom, service, UnsubscriberScope, untracked } from "@zorvy/signals";
import {
  type DocumentNode,
  type ModelTreeNode,
  modelNodeRegistry,
  type RevisionNode,
  TextIdentity,
} from "@zorvy/zizove";
import { type CommittedChange, commandManager } from "../../editing/CommandManager.ts";
import { fileStore } from "../../FileStore.ts";
import { TreeOp } from "../../instructions/Instruction.ts";
import { insertSorted } from "../insertSorted.ts";
import { adjacentNodesOf, gatherRevisions } from "./groupingRules.ts";
import { discussionOf, RevisionGroup } from "./RevisionGroup.ts";
import { compareRevisions, revisionsIn, revisionsOn } from "./revisionsOn.ts";

/**
 * Assigns each revision of the document to exactly one group, except revisions without text. The groups are first
 * computed on access. After an edit, only nearby revisions are regrouped, and groups keep their ids.
 */
export class RevisionGroups extends Initable {
  readonly #atom = new LazyAtom("RevisionGroups");
  #document: DocumentNode | undefined;
  readonly #listening = new UnsubscriberScope();
  #groups: readonly RevisionGroup[] = [];
  /**
   * Not reset with the document, so a generated id is never given out twice by this instance.
   */
  #made = 0;
  readonly #groupOf = new Map<RevisionNode, RevisionGroup>();
  /** The group id of each revision, by its own id. Includes former revisions, so that undo restores their group. */
  readonly #groupIds = new Map<string, string>();
  /**
   * Ids of the present groups only, unlike `#groupIds`, so that two groups can't share one.
   */
  readonly #takenIds = new Set<string>();
  /** The revisions that were added, removed or changed since the last update. */
  readonly #loose = new Set<RevisionNode>();
  readonly #touched = new Set<ModelTreeNode>();

  override init(): void {
    super.init();
    this.onDestroy(() => this.#forget());
    commandManager.emitter.subscribe("afterModelChange", (change) => this.#follow(change));
    // Reverting a failed change recreates its revisions.
    commandManager.emitter.subscribe("failure", () => this.#atom.reportChanged());
  }

  /** In document order. Only replaced if a group has changed. */
  @computed get groups(): readonly RevisionGroup[] {
    this.#atom.reportObserved();
    const { document } = fileStore;
    // Only the atom and the current document should trigger a recomputation, not each node and
    // revision read while grouping.
    untracked(() => {
      if (document !== this.#document) this.#watch(document);
      this.#update();
    });
    return this.#groups;
  }

  /**
   * Reads `groups` first because that brings the map up to date. Returns `undefined` for a
   * revision that is in no group.
   */
  groupOf(revision: RevisionNode): RevisionGroup | undefined {
    return this.groups.length ? this.#groupOf.get(revision) : undefined;
  }

  #follow({ origin, command }: CommittedChange): void {
    // Until the groups of the current document have been read, there is nothing to maintain: the
    // first read collects all revisions.
    if (this.#document !== fileStore.document) return;
    for (const [op, id] of command.bundle) {
      const isUpdate = op === TreeOp.Update;
      const node =
        isUpdate || op === TreeOp.InsertText || op === TreeOp.DeleteText ? modelNodeRegistry.get(id) : undefined;
      // A revision on an empty text node is hidden.
      for (const revision of node ? revisionsOn(node) : [])
        if (isUpdate || !this.#groupOf.has(revision) || !node!.length) this.#loose.add(revision);
      // A changed picture may separate two revisions now.
      for (const revision of isUpdate && node ? adjacentNodesOf(node).flatMap(revisionsOn) : [])
        this.#loose.add(revision);
    }
    const begun = this.#update();
    if (origin === "local") begun.forEach(countNewGroup);
    this.#atom.reportChanged();
  }

  /** Returns the groups that don't continue an earlier one. */
  #update(): RevisionGroup[] {
    // Without groups there is nothing nearby to correct, and new revisions are loose already.
    for (const node of this.#groups.length ? this.#touched : []) {
      if (!isStanding(node)) continue;
      const adjacent = [
        ...adjacentNodesOf(node),
        ...(node.head ? [node.head, node.tail!].flatMap(adjacentNodesOf) : []),
      ];
      // For a paragraph, these are the last node of the previous one and the first node of the
      // next, whose neighbours may have changed with it.
      const edges = [node.prevSibling?.tail, node.nextSibling?.head].flatMap((edge) =>
        edge ? [edge, ...adjacentNodesOf(edge)] : [],
      );
      for (const revision of [...revisionsIn(node), ...[...adjacent, ...edges].flatMap(revisionsOn)])
        this.#loose.add(revision);
    }
    this.#touched.clear();
    return this.#loose.size ? this.#regroup() : [];
  }

  #watch(document: DocumentNode | undefined): void {
    this.#forget();
    this.#document = document;
    if (!document) return;
    const { revisions } = document;
    const loosen = (revision: RevisionNode) => {
      this.#loose.add(revision);
      // Whether inserted text is also deleted affects the grouping of its insertion.
      const node = revision.getTreeNode();
      for (const other of node ? revisionsOn(node) : []) this.#loose.add(other);
    };
    this.#listening.run(() => {
      revisions.onAdd(loosen);
      revisions.onRemove(loosen);
      revisions.onInvalidate((node) => void this.#touched.add(node));
    });
    // Makes the first update group the whole document.
    for (const [, revision] of revisions.revisions) loosen(revision);
  }

  #forget(): void {
    this.#listening.unsubscribeAll();
    for (const known of [this.#groupOf, this.#groupIds, this.#takenIds, this.#loose, this.#touched]) known.clear();
    this.#groups = [];
  }

  #regroup(): RevisionGroup[] {
    const dissolved = new Set<RevisionGroup>();
    // Loosens all members of a group, since those that no longer connect to the changed revision
    // need a new group too.
    const dissolveGroupOf = (revision: RevisionNode) => {
      const group = this.#groupOf.get(revision);
      if (!group || dissolved.has(group)) return;
      dissolved.add(group);
      for (const member of group.revisions) this.#loose.add(member);
    };

    const placed = new Set<RevisionNode>();
    const gathered: RevisionNode[][] = [];
    // Iterating over a set also visits entries added meanwhile, so the members loosened here and
    // in the next loop get their turn.
    for (const revision of this.#loose) dissolveGroupOf(revision);
    for (const revision of this.#loose) {
      if (placed.has(revision) || revision.destroyed || !isStanding(revision.getTreeNode())) continue;
      for (const change of gatherRevisions(revision)) {
        const members = change.filter((member) => !placed.has(member));
        for (const member of members) {
          placed.add(member);
          dissolveGroupOf(member);
        }
        // Revisions on empty text are dropped only if the whole group consists of them; next to
        // real content they stay members.
        if (!members.every(isOnNothing)) gathered.push(...splitByDiscussions(members));
      }
    }

    // Ids must be released before they are assigned, or no group could keep its own. If `change-3`
    // splits in two, the first part in document order takes `change-3` again and the second gets a
    // new id.
    for (const { groupId } of dissolved) this.#takenIds.delete(groupId);
    const begun: RevisionGroup[] = [];
    const groups = gathered
      .sort(([a], [b]) => compareRevisions(a!, b!))
      .map((members) => {
        const oldIds = members.flatMap(({ id }) => this.#groupIds.get(id) ?? []);
        const groupId = oldIds.find((id) => !this.#takenIds.has(id)) ?? `change-${++this.#made}`;
        const group = new RevisionGroup(groupId, members);
        this.#takenIds.add(groupId);
        for (const { id } of members) this.#groupIds.set(id, groupId);
        // A part split off an earlier group has old ids, so it doesn't count as begun even if its
        // own id is new.
        if (!oldIds.length) begun.push(group);
        return group;
      });
    // Old entries go first, because many of these revisions are members of the new groups and
    // would lose their entry otherwise.
    for (const revision of this.#loose) this.#groupOf.delete(revision);
    for (const group of groups) for (const member of group.revisions) this.#groupOf.set(member, group);
    this.#loose.clear();
    const kept = this.#groups.filter((group) => !dissolved.has(group));
    // Keeps the same array if nothing was dissolved or added, so readers see no change.
    if (dissolved.size || groups.length) this.#groups = insertSorted(kept, groups, compareGroups);
    return begun;
  }
}

export const revisionGroups = service(RevisionGroups);

function isStanding(node: ModelTreeNode | undefined): boolean {
  return node !== undefined && !node.destroyed && node.hasRoot;
}

/** Whether a revision is on an empty text node. Some applications leave those. */
function isOnNothing(revision: RevisionNode): boolean {
  const node = revision.getTreeNode();
  return TextIdentity.is(node) && !node.length && !discussionOf(revision);
}

export function compareGroups(a: RevisionGroup, b: RevisionGroup): number {
  return compareRevisions(a.firstRevision, b.firstRevision);
}

/** A card can display one discussion only, so the next one begins another group. */
function splitByDiscussions(revisions: RevisionNode[]): RevisionNode[][] {
  // The first discussion needs no split. With five revisions and discussions at indexes 1 and 3,
  // `starts` is [3], which gives the slices 0–2 and 3–4; the last slice has no end and runs to the
  // last revision.
  const starts = revisions.flatMap((revision, index) => (discussionOf(revision) ? index : [])).slice(1);
  return [0, ...starts].map((start, index) => revisions.slice(start, starts[index]));
}

/**
 * A group that combines formatting with only insertions or only deletions isn't counted.
 */
function countNewGroup({ kinds }: RevisionGroup): void {
  const isReplacement = kinds.has("ins") && kinds.has("del");
  if (kinds.size === 2 && !isReplacement) return;
  const single = kinds.has("ins") ? "Insert" : kinds.has("del") ? "Deletion" : "Formatting";
  const kind = kinds.size === 2 ? "Replace" : single;
  actionTable.counted.fire(["Collaboration", "Revision_mode", kind, "Canvas", "User_action"]);
}
