import { isReadOnlyStory, type ModelTreeNode, type RevisionNode } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { findPartingMarks } from "../tracking/passParagraphMarks.ts";
import type { Verdict } from "../tracking/settleRevisions.ts";
import { changesWithin, replacementsIn, textsAround } from "./changesWithin.ts";
import type { RevisionGroup } from "./groups/RevisionGroup.ts";
import { revisionGroups } from "./groups/RevisionGroups.ts";
import { kindOf } from "./groups/revisionsOn.ts";
import { dataOf, type Half, nodesOf, renewed, setRevision } from "./revisionHalves.ts";

/** What belongs to another's text from the time on when a change is settled that was made in it. */
interface Passed {
  readonly node: ModelTreeNode;
  readonly half: Half;
  readonly text: RevisionGroup;
}

/**
 * To be called before changes are settled. What replaces words of another's new or deleted text goes when that does. What comes of it before belongs to
 * the text. Returns all that is settled, and what to do afterwards.
 */
export function settleWithin(revisions: readonly RevisionNode[], verdict: Verdict) {
  const settled = new Set(revisions);
  const open = revisions.filter(isOpen);
  const groups = new Set(open.flatMap((revision) => revisionGroups.groupOf(revision) ?? []));
  const whole = new Set([...groups].filter((group) => group.revisions.every((revision) => settled.has(revision))));
  const passed = (["ins", "del"] as const).flatMap((half) =>
    textsAround(open, half)
      .filter((text) => !groups.has(text))
      .flatMap((text) => {
        const changes = [...changesWithin([text], half)].filter((change) => whole.has(change));
        return changes.flatMap((change) => leftOf(change, half, verdict)).map((node): Passed => ({ node, half, text }));
      }),
  );
  if (verdict === "reject") {
    for (const { revisions } of changesWithin(whole, "ins")) for (const revision of revisions) settled.add(revision);
  } else for (const text of whole) for (const revision of strikeWithin(text)) settled.add(revision);
  const finish = () => {
    for (const { node, half, text } of passed) setRevision(node, half, renewed(dataOf(text.firstRevision)));
  };
  return { settled, passed: new Set(passed.map(({ node }) => node)), along: [], finish };
}

function isOpen(revision: RevisionNode): boolean {
  return !isReadOnlyStory(revision.getTreeNode()!);
}

/** What is left of a change in another's text once it is settled, and isn't marked as a part of that. */
function leftOf(change: RevisionGroup, half: Half, verdict: Verdict): ModelTreeNode[] {
  if (half === "ins") return verdict === "accept" ? nodesOf(change, "ins") : [];
  return verdict === "accept" ? replacementsIn(change).filter(({ del }) => !del) : nodesOf(change, "del");
}

/** Returns the marks of what others have struck out or replaced in a deleted text. */
function strikeWithin(text: RevisionGroup): RevisionNode[] {
  return [...changesWithin([text], "del")].flatMap((change) => {
    const replacements = replacementsIn(change);
    for (const node of replacements) if (!node.del) setRevision(node, "del", renewed(dataOf(text.firstRevision)));
    return [...nodesOf(change, "del"), ...replacements].map(({ del }) => del!);
  });
}

/** To be called before changes are accepted. What stays in another's new or deleted paragraph keeps that when the rest of it goes. */
export function keepParagraphs(
  accepted: Set<RevisionNode>,
  moved: ReadonlySet<RevisionNode>,
  passed: ReadonlySet<ModelTreeNode> = new Set(),
): void {
  const staying = new Set(
    [...accepted]
      .filter(isOpen)
      .filter((revision) => kindOf(revision) === "ins" && !passed.has(revision.getTreeNode()!)),
  );
  const areOneText = areInOneOf(revisionGroups.groups);
  for (const half of ["ins", "del"] as const) {
    const texts = textsAround(staying, half).flatMap(({ revisions }) => revisions);
    // Marks that have changed places are others by now.
    const others = texts.flatMap(({ id }) => commandManager.document.revisions.getRevisionById(id) ?? []);
    const going = [...others, ...accepted].filter((revision) => kindOf(revision) === half && !staying.has(revision));
    for (const { mark, proposals } of findPartingMarks(going, half, moved, areOneText)) {
      if (!proposals.some((proposal) => staying.has(proposal))) continue;
      if (half === "ins") accepted.add(mark.ins!);
      else {
        accepted.delete(mark.del!);
        setRevision(mark, "del", undefined);
      }
    }
  }
}

/** Returns whether two changes belong to one of the groups. */
export function areInOneOf(groups: readonly RevisionGroup[]) {
  return (one: RevisionNode, other: RevisionNode) =>
    groups.some(({ revisions }) => revisions.includes(one) && revisions.includes(other));
}
