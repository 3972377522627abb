import type { Typed } from "@zorvy/xsd-types";
import { ParagraphIdentity } from "../../common/identities.ts";
import { isPositionMarker } from "../../common/isPositionMarker.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { RevisionNode } from "./RevisionNode.ts";
import { MOVE_NAME_ATTRIBUTE, type RevisionElement } from "./revisionElements.ts";

/**
 * A range of moved text. Files are read backwards, so its end marker comes first, and its start marker contains the
 * name of the move.
 */
interface MoveRange {
  readonly id: number | undefined;
  readonly side: string;
  readonly revisions: RevisionNode[];
}

/** Assigns revisions to their moves while a document is read. Author and date aren't enough to distinguish moves. */
export class MovesBuilder {
  readonly #open: MoveRange[] = [];
  /** The revisions of paragraph marks outside of any range. */
  readonly #outside: RevisionNode[] = [];
  /** How many times each name has occurred on each side. */
  readonly #counts = new Map<string, number>();
  readonly #names = new Map<string, string>();
  readonly #taken = new Set<string>();

  add(revision: RevisionNode, element: RevisionElement): void {
    const range = this.#open.findLast(({ side }) => side === element.__tag);
    if (range) range.revisions.push(revision);
    else if (revision.unsupported.__tag && element.__type === "w:CT_TrackChange") this.#outside.push(revision);
  }

  openRange(end: Typed<"w:CT_MarkupRange">): void {
    this.#open.push({ id: end.id, side: sideOf(end), revisions: [] });
  }

  completeRange(start: Typed<"w:CT_MoveBookmark">): void {
    const index = this.#open.findLastIndex(({ id, side }) => id === start.id && side === sideOf(start));
    const [range] = index < 0 ? [] : this.#open.splice(index, 1);
    if (!range) return;
    const move = this.#moveOf(start);
    for (const revision of range.revisions) setMove(revision, move);
  }

  /**
   * Assigns the paragraph marks outside of all ranges to the move of the text before them, or else to the move of the
   * text after them.
   */
  finish(): void {
    for (const mark of this.#outside) setMove(mark, moveAt(paragraphOf(mark), "prevSibling", mark));
    for (const mark of this.#outside) {
      const passed: [RevisionNode, string][] = [];
      let last: RevisionNode | undefined = moveIn(mark) === undefined ? mark : undefined;
      while (last) {
        const next: ModelTreeNode | undefined = paragraphOf(last)?.nextSibling;
        const move = moveAt(next, "nextSibling", mark);
        if (move === undefined) break;
        passed.push([last, move]);
        last = revisionLike(mark, next!.tail!);
      }
      // At the end of a text, each paragraph was moved together with the paragraph mark before it.
      for (const [revision, move] of last ? passed.slice(0, 1) : passed) setMove(revision, move);
    }
  }

  /** Returns the name of a move. Makes it unique, because some programs use the same name for several moves. */
  #moveOf(start: Typed<"w:CT_MoveBookmark">): string {
    const { name = "", author } = start;
    const key = JSON.stringify([name, author]);
    const half = `${sideOf(start)} ${key}`;
    const count = this.#counts.get(half) ?? 0;
    this.#counts.set(half, count + 1);
    const known = this.#names.get(`${count} ${key}`);
    if (known !== undefined) return known;
    let move = name;
    for (let next = 2; this.#taken.has(move); next++) move = `${name}_${next}`;
    this.#taken.add(move);
    this.#names.set(`${count} ${key}`, move);
    return move;
  }
}

function sideOf({ __tag }: RevisionElement): string {
  return __tag!.replace(/Range(Start|End)$/, "");
}

function moveIn({ unsupported }: RevisionNode): string | undefined {
  return unsupported[MOVE_NAME_ATTRIBUTE];
}

function setMove(revision: RevisionNode, move: string | undefined): void {
  if (move !== undefined) revision.unsupported = { ...revision.unsupported, [MOVE_NAME_ATTRIBUTE]: move };
}

function paragraphOf(mark: RevisionNode): ModelTreeNode | undefined {
  return mark.getTreeNode()?.parent;
}

/**
 * Returns the move of the first text in a paragraph, or of the last one for "prevSibling", if it is on the same side as
 * the revision `like`.
 */
function moveAt(
  paragraph: ModelTreeNode | undefined,
  step: "nextSibling" | "prevSibling",
  like: RevisionNode,
): string | undefined {
  if (!ParagraphIdentity.is(paragraph)) return undefined;
  let word = paragraph[step === "nextSibling" ? "head" : "tail"]![step]!;
  while (isPositionMarker(word)) word = word[step]!;
  const revision = word.isSentinel ? undefined : revisionLike(like, word);
  return revision && moveIn(revision);
}

function revisionLike({ unsupported }: RevisionNode, { ins, del }: ModelTreeNode): RevisionNode | undefined {
  return [ins, del].find((revision) => revision?.unsupported.__tag === unsupported.__tag);
}
