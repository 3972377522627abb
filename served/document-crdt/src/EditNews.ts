import { event } from "@zorvy/signals";
import type { DocumentNode } from "@zorvy/zizove";
import type { MixedFields } from "./FieldUpdates.ts";
import type { LostText } from "./LostText.ts";
import type { Overruling } from "./RejectedChanges.ts";
import type { UserEdits } from "./UserEdits.ts";

/** What the user has to hear of others' edits that his own have met. */
export class EditNews {
  /** Others have deleted a comment or a link without knowing what the user has written there. */
  readonly lostText = event<LostText>();
  /**
   * Others have updated fields at the same moment as the user, or since he changed what he undoes now. His page has to do it once more, within
   * `complete`.
   */
  readonly mixedFields = event<MixedFields>();
  /**
   * Others have replaced words that the user has replaced, too, and his edit came later, or one of them goes on writing since. Or somebody has
   * brought words back by undo in the place of which another has written.
   * `takeReplacements` tells what there is now.
   */
  readonly replacedTogether = event();
  /**
   * Others have deleted all around words of the user without knowing them, or the sentence that he was writing in, or undone that they wrote it. Or he
   * has brought words back where they may have. `takeRemainingWords` tells which are still alone.
   */
  readonly leftAlone = event();
  /** Others have deleted words that the user has moved, or put them elsewhere, without knowing that. `takeMisplacedWords` tells which. */
  readonly misplaced = event();
  /** Others have accepted tracked changes that the user has rejected, or were still writing them, or have undone what he has accepted. */
  readonly overruled = event<Overruling>();
  /** A comment that the user has undone stays, as others have answered it. */
  readonly keptComment = event();
  /** Undo or redo has changed nothing, as others have changed the same. */
  readonly inVain = event<"undo" | "redo">();
  /** Others' events are there, and what was told of earlier ones may be settled. */
  readonly merged = event();

  /** To be called when others' events have been merged. */
  tell(userEdits: UserEdits, received: readonly string[], document: DocumentNode): void {
    const { acceptedChanges, comments, links, surroundingDeletions, moveConflicts, rejectedChanges, replaceConflicts } =
      userEdits;
    if (replaceConflicts.meet(received)) this.replacedTogether.fire();
    if (surroundingDeletions.meet(received)) this.leftAlone.fire();
    if (moveConflicts.meet(received)) this.misplaced.fire();
    const overrulings = [
      rejectedChanges.takeAccepted(received),
      rejectedChanges.findWritten(received),
      acceptedChanges.findWithdrawn(received),
    ];
    for (const overruling of overrulings) if (overruling) this.overruled.fire(overruling);
    for (const lost of [...comments.takeLost(document), ...links.takeLost()]) this.lostText.fire(lost);
    this.merged.fire();
  }
}
