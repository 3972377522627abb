import { event, service } from "@zorvy/signals";
import type { ModelTreeNode, TextNode } from "@zorvy/zizove";
import type { NodeRef } from "../instructions/Instruction.ts";
import type { Meaning } from "../instructions/Meaning.ts";

/**
 * What commands ask and tell in a shared document, into which edits of other users come while its user edits, too. Of a local file there is nothing
 * to say, so all of it is empty here.
 */
export class Merging {
  /** An edit of another user is about to come into the document. It may turn out to change nothing. */
  readonly begins = event();

  /** Edits of other users come into a shared document bit by bit. After this call all of them are there. */
  finish(): void {}

  /** Says within a command what its next instructions are for, where these don't tell. */
  note(_meaning: Meaning): void {}

  /**
   * Parts what was done up to now from what follows in the same step of undo. In a shared document, one can be taken
   * back without the other.
   */
  partStep(): void {}

  /** Returns what runs a change later on, which the user has asked for now. It becomes the step of undo that it would be now. */
  keepTurn(): (change: () => unknown) => void {
    return (change) => void change();
  }

  /** The number for a new list or style, given the next free one. */
  chooseNumber(next: number): number {
    return next;
  }

  /**
   * For a part of a command of which a document needs the result only once, such as updating a field. The nodes that it
   * makes get ids that follow from the two given ones. So when two users update a field at the same time, both make the
   * same nodes, and the document has them once.
   */
  makeAlike<Result>(_of: NodeRef, _after: NodeRef, work: () => Result): Result {
    return work();
  }

  /**
   * Whether what is typed in front of a text is no part of it. That is so where an edit of another user has put text of
   * another paragraph behind the caret.
   */
  isApart(_text: TextNode): boolean {
    return false;
  }

  /** Whether another user may be typing in front of a node at this moment, with no other text to take that. */
  isOpenBefore(_node: ModelTreeNode): boolean {
    return false;
  }
}

export const merging = service(Merging);
