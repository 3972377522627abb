import { AnchorEndNode, AnchorNode } from "../../common/AnchorNode.ts";
import { field, hasType } from "../../common/fields.ts";
import {
  SpellingErrorIgnoreRangeEndIdentity,
  SpellingErrorIgnoreRangeIdentity,
  TextIdentity,
} from "../../common/identities.ts";
import { nodesBetween } from "../../common/walk.ts";
import { getObservationTextContentHash } from "./getObservationTextContentHash.ts";

@SpellingErrorIgnoreRangeEndIdentity.identifyAndRegister
export class SpellingErrorIgnoreRangeEnd extends AnchorEndNode {}

/**
 * A word that the user has told the spelling checker to ignore at this position. Files store it as a bookmark, with a
 * hash of the word in another part.
 */
@SpellingErrorIgnoreRangeIdentity.identifyAndRegister
export class SpellingErrorIgnoreRange extends AnchorNode {
  /** The name of the bookmark if the range was read from a file. */
  @field @hasType("string") accessor name: string | undefined;
  @field @hasType("string") accessor hashCode: string | undefined;

  /** The kind of error and the decision of the user, as files name them. */
  readonly type = "spell";
  readonly state = "Rejected";

  /** Creates a range for a misspelt word. The caller must insert it around the word. */
  static fromError({ word }: { word: string }): SpellingErrorIgnoreRange {
    return SpellingErrorIgnoreRange.new({ hashCode: getObservationTextContentHash(word) });
  }

  protected override getEndNode(): AnchorEndNode {
    return new SpellingErrorIgnoreRangeEnd();
  }

  isErrorIgnored({ word }: { word: string }): boolean {
    return getObservationTextContentHash(word) === this.hashCode;
  }

  override init(): void {
    super.init();
    for (const node of nodesBetween(this, this.end)) if (TextIdentity.is(node)) node.deleteSpellingErrors();
  }

  /** Removes ignored errors, so that the checker can report the word again. */
  override destroy(): void {
    for (const node of this.dependents) {
      if (!TextIdentity.is(node)) continue;
      for (const error of [...node.spellingErrors]) if (error.ignored) node.deleteSpellingError(error);
    }
    super.destroy();
  }
}
