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
import { compareInDocument } from "../../places/compareInDocument.ts";
import { sortedIn } from "../sortedIn.ts";
import { gatherRevisions, nodesBeside } from "./groupingRules.ts";
import { discussionOf, moveKeyOf, RevisionGroup } from "./RevisionGroup.ts";
import { kindOf, revisionsIn, revisionsOn } from "./revisionsOn.ts";

/**
 * Keeps every revision of the document in exactly one group, unless nothing is left of what it marks. The groups are built when they are
 * first asked for; from then on only the neighbourhood of an edit is grouped again, and a group keeps its id.
 */
export class RevisionGroups extends Initable {
  readonly #atom = new LazyAtom("RevisionGroups");
  #document: DocumentNode | undefined;
  readonly #listening = new UnsubscriberScope();
  #groups: readonly RevisionGroup[] = [];
  #made = 0;
  readonly #groupOf = new Map<RevisionNode, RevisionGroup>();
  /** The insertions and deletions whose other half may yet come, by `moveKeyOf`. */
  readonly #halves = new Map<string, readonly RevisionNode[]>();
  readonly #halfKeys = new WeakMap<RevisionGroup, string>();
  /** What has come, gone or changed since the last grouping. */
  readonly #loose = new Set<RevisionNode>();
  readonly #touched = new Set<ModelTreeNode>();

  override init(): void {
    super.init();
    this.onDestroy(() => this.#forget());
    commandManager.emitter.subscribe("afterModelChange", (change) => this.#follow(change));
    // Taking a failed change back makes its revisions anew.
    commandManager.emitter.subscribe("failure", () => this.#atom.reportChanged());
  }

  /** In the order of the text. It is the same list as long as all groups are. */
  @computed get groups(): readonly RevisionGroup[] {
    this.#atom.reportObserved();
    const { document } = fileStore;
    untracked(() => {
      if (document !== this.#document) this.#watch(document);
      this.#update();
    });
    return this.#groups;
  }

  groupOf(revision: RevisionNode): RevisionGroup | undefined {
    return this.groups.length ? this.#groupOf.get(revision) : undefined;
  }

  #follow({ origin, command }: CommittedChange): void {
    if (this.#document !== fileStore.document) return;
    for (const [op, id] of command.bundle) {
      const node = op === TreeOp.InsertText || op === TreeOp.DeleteText ? modelNodeRegistry.get(id) : undefined;
      for (const revision of node ? revisionsOn(node) : []) {
        const group = this.#groupOf.get(revision);
        // With other words, a half of a move is one no longer. Without any, a text shows no change.
        if (!group || group.isMove || !node!.length) this.#loose.add(revision);
      }
    }
    const begun = this.#update();
    if (origin === "local") begun.forEach(countNewGroup);
    this.#atom.reportChanged();
  }

  /** Returns the groups that continue no earlier one. */
  #update(): RevisionGroup[] {
    for (const node of this.#groups.length ? this.#touched : []) {
      if (!isStanding(node)) continue;
      const beside = [...nodesBeside(node), ...(node.head ? [node.head, node.tail!].flatMap(nodesBeside) : [])];
      const edges = [node.prevSibling?.tail, node.nextSibling?.head].flatMap((edge) =>
        edge ? [edge, ...nodesBeside(edge)] : [],
      );
      for (const revision of [...revisionsIn(node), ...[...beside, ...edges].flatMap(revisionsOn)])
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
    const loosen = (revision: RevisionNode) => void this.#loose.add(revision);
    this.#listening.run(() => {
      revisions.onAdd(loosen);
      revisions.onRemove(loosen);
      revisions.onInvalidate((node) => void this.#touched.add(node));
    });
    for (const [, revision] of revisions.revisions) loosen(revision);
  }

  #forget(): void {
    this.#listening.unsubscribeAll();
    for (const known of [this.#groupOf, this.#halves, this.#loose, this.#touched]) known.clear();
    this.#groups = [];
  }

  #regroup(): RevisionGroup[] {
    const dissolved = new Set<RevisionGroup>();
    const dissolveGroupOf = (revision: RevisionNode) => {
      const group = this.#groupOf.get(revision);
      if (!group || dissolved.has(group)) return;
      dissolved.add(group);
      if (this.#halves.get(this.#halfKeys.get(group)!) === group.revisions)
        this.#halves.delete(this.#halfKeys.get(group)!);
      for (const member of group.revisions) this.#loose.add(member);
    };

    const placed = new Set<RevisionNode>();
    const gathered = new Map<readonly RevisionNode[], { isMove: boolean; key?: string }>();
    for (const revision of this.#loose) dissolveGroupOf(revision);
    for (const revision of this.#loose) {
      if (placed.has(revision) || revision.destroyed || !isStanding(revision.getTreeNode())) continue;
      const members = [...gatherRevisions(revision)].filter((member) => !placed.has(member));
      for (const member of members) {
        placed.add(member);
        dissolveGroupOf(member);
      }
      if (members.every(isOnNothing)) continue;
      for (const part of partedByDiscussions(inOrder(members))) {
        const key = moveKeyOf(part);
        const half = key === undefined ? undefined : this.#takeOtherHalf(key, part);
        if (!half) gathered.set(part, { isMove: false, key });
        else {
          for (const member of half) placed.add(member);
          dissolveGroupOf(half[0]!);
          gathered.delete(half);
          gathered.set(inOrder([...half, ...part]), { isMove: true });
        }
      }
    }

    const freeIds = new Set([...dissolved].map(({ groupId }) => groupId));
    const begun: RevisionGroup[] = [];
    const groups = [...gathered]
      .sort(([a], [b]) => compareRevisions(a[0]!, b[0]!))
      .map(([members, { isMove, key }]) => {
        const oldIds = members.flatMap((member) => this.#groupOf.get(member)?.groupId ?? []);
        const group = new RevisionGroup(
          oldIds.find((id) => freeIds.delete(id)) ?? `change-${++this.#made}`,
          members,
          isMove,
        );
        if (!oldIds.length) begun.push(group);
        if (key !== undefined) this.#halfKeys.set(group, key);
        return group;
      });
    for (const revision of this.#loose) this.#groupOf.delete(revision);
    for (const group of groups) for (const member of group.revisions) this.#groupOf.set(member, group);
    this.#loose.clear();
    this.#groups = sortedIn(
      this.#groups.filter((group) => !dissolved.has(group)),
      groups,
      (a, b) => compareRevisions(a.firstRevision, b.firstRevision),
    );
    return begun;
  }

  /** Returns the revisions with which these are a move. Without any, these wait for them. */
  #takeOtherHalf(key: string, part: readonly RevisionNode[]): readonly RevisionNode[] | undefined {
    const half = this.#halves.get(key);
    const fits = half && kindOf(half[0]!) !== kindOf(part[0]!) && moveKeyOf(half) === key;
    if (fits && partedByDiscussions([...half, ...part]).length === 1)
      return this.#halves.delete(key) ? half : undefined;
    this.#halves.set(key, part);
    return undefined;
  }
}

export const revisionGroups = service(RevisionGroups);

function isStanding(node: ModelTreeNode | undefined): boolean {
  return node !== undefined && !node.destroyed && node.hasRoot;
}

/** Some programs leave a change on a text without letters. */
function isOnNothing(revision: RevisionNode): boolean {
  const node = revision.getTreeNode();
  return TextIdentity.is(node) && !node.length && !discussionOf(revision);
}

function compareRevisions(a: RevisionNode, b: RevisionNode): number {
  return compareInDocument(a.getTreeNode()!, b.getTreeNode()!) || kindOf(b).localeCompare(kindOf(a));
}

function inOrder(revisions: RevisionNode[]): RevisionNode[] {
  return revisions.sort(compareRevisions);
}

/** A card has room for one discussion: the next one begins another group. */
function partedByDiscussions(revisions: RevisionNode[]): RevisionNode[][] {
  const starts = revisions.flatMap((revision, index) => (discussionOf(revision) ? index : [])).slice(1);
  return [0, ...starts].map((start, index) => revisions.slice(start, starts[index]));
}

function countNewGroup({ kinds }: RevisionGroup): void {
  const isReplacement = kinds.has("ins") && kinds.has("del");
  if (kinds.size === 2 && !isReplacement) return;
  const single = kinds.has("ins") ? "Insert" : kinds.has("del") ? "Deletion" : "Formatting";
  actionTable.counted.fire(["Collaboration", "Revision_mode", kinds.size === 2 ? "Replace" : single, "Canvas"]);
}
