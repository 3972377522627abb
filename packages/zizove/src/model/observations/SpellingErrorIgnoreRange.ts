import { AnchorEndNode, AnchorNode } from "../../common/AnchorNode.ts";
import { field, holds } from "../../common/fields.ts";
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
 * Covers a word that the user told the spelling checker to ignore here. Files hold it as a bookmark, and a hash of the
 * word beside it.
 */
@SpellingErrorIgnoreRangeIdentity.identifyAndRegister
export class SpellingErrorIgnoreRange extends AnchorNode {
  /** The name of the bookmark, if the range was read from a file. */
  @field @holds("string") accessor name: string | undefined;
  @field @holds("string") accessor hashCode: string | undefined;

  /** What is said of the text, and what the user answered, in the words of files. */
  readonly type = "spell";
  readonly state = "Rejected";

  /** A range for a word that the checker has found. It still has to be put around the word. */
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

  /** Without the range, the checker may mark the word again. */
  override destroy(): void {
    for (const node of this.dependents) {
      if (!TextIdentity.is(node)) continue;
      for (const error of [...node.spellingErrors]) if (error.ignored) node.deleteSpellingError(error);
    }
    super.destroy();
  }
}
