import { isReadOnlyStory, type ModelTreeNode, type RevisionNode } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { type AreOneText, findPartingMarks } from "../tracking/passParagraphMarks.ts";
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

export interface SettledWithin {
  /** All that is settled then. */
  readonly settled: Set<RevisionNode>;
  /** The texts in whose paragraphs that stands: the new ones, and the deleted ones. */
  readonly texts: Readonly<Record<Half, readonly RevisionGroup[]>>;
  readonly passed: readonly Passed[];
}

/**
 * To be called before changes are settled. What replaces words of another's new or deleted text goes when that does. What comes of it before belongs to
 * the text.
 */
export function settleWithin(revisions: readonly RevisionNode[], verdict: Verdict): SettledWithin {
  const settled = new Set(revisions);
  const open = revisions.filter(isOpen);
  const groups = new Set(open.flatMap((revision) => revisionGroups.groupOf(revision) ?? []));
  const whole = new Set([...groups].filter((group) => group.revisions.every((revision) => settled.has(revision))));
  const texts = { ins: textsAround(open, "ins"), del: textsAround(open, "del") };
  const passed = (["ins", "del"] as const).flatMap((half) =>
    texts[half]
      .filter((text) => !groups.has(text))
      .flatMap((text) => {
        const changes = [...changesWithin([text], half)].filter((change) => whole.has(change));
        return changes.flatMap((change) => leftOf(change, half, verdict)).map((node) => ({ node, half, text }));
      }),
  );
  if (verdict === "reject") {
    for (const { revisions } of changesWithin(whole, "ins")) for (const revision of revisions) settled.add(revision);
  } else {
    const struck = [...whole].flatMap((text) =>
      Array.from(changesWithin([text], "del"), (change) => ({ change, text })),
    );
    for (const { change, text } of struck) for (const revision of strike(change, text)) settled.add(revision);
  }
  return { settled, texts, passed };
}

/** To be called when they are settled. */
export function passToTexts({ passed }: SettledWithin): void {
  for (const { node, half, text } of passed) setRevision(node, half, renewed(dataOf(text.firstRevision)));
}

function isOpen(revision: RevisionNode): boolean {
  return !isReadOnlyStory(revision.getTreeNode()!);
}

/** What is left of a change in another's text once it is settled, and isn't marked as a part of that. */
function leftOf(change: RevisionGroup, half: Half, verdict: Verdict): ModelTreeNode[] {
  if (half === "ins") return verdict === "accept" ? nodesOf(change, "ins") : [];
  return verdict === "accept" ? replacementsIn(change).filter(({ del }) => !del) : nodesOf(change, "del");
}

/** Deletes what replaces words of a text along with that. Returns the marks of it all. */
function strike(change: RevisionGroup, { firstRevision }: RevisionGroup): RevisionNode[] {
  const replacements = replacementsIn(change);
  for (const node of replacements) if (!node.del) setRevision(node, "del", renewed(dataOf(firstRevision)));
  return [...nodesOf(change, "del"), ...replacements].map(({ del }) => del!);
}

/** To be called before changes are accepted. What stays in another's new or deleted paragraph keeps that when the rest of it goes. */
export function keepParagraphs(
  { settled, texts, passed }: SettledWithin,
  moved: ReadonlySet<RevisionNode>,
  areOneText: AreOneText,
): void {
  const written = new Set([...settled].filter((revision) => kindOf(revision) === "ins" && isOpen(revision)));
  for (const { node } of passed) written.delete(node.ins!);
  // A new text may be rejected later, and a deleted one goes now or later.
  for (const half of ["ins", "del"] as const) {
    // Marks that have changed places are others by now.
    const others = texts[half].flatMap(({ revisions }) =>
      revisions.flatMap(({ id }) => commandManager.document.revisions.getRevisionById(id) ?? []),
    );
    const going = [...others, ...settled].filter((revision) => kindOf(revision) === half && !written.has(revision));
    for (const { mark, proposals } of findPartingMarks(going, half, moved, areOneText)) {
      if (!proposals.some((proposal) => written.has(proposal))) continue;
      if (half === "ins") settled.add(mark.ins!);
      else {
        settled.delete(mark.del!);
        setRevision(mark, "del", undefined);
      }
    }
  }
}
