import { field, hasType } from "../../common/fields.ts";
import { ComplexFieldHyperlinkIdentity } from "../../common/identities.ts";
import type { BookmarkNode } from "../inline/BookmarkNode.ts";
import { valueWithAppliedChange } from "../revisions/appliedChange.ts";
import { revisionable } from "../revisions/revisionable.ts";
import { FieldLockNode } from "./FieldLockNode.ts";
import { buildHyperlinkInstruction } from "./hyperlinkInstruction.ts";

/**
 * A link. Its text is between this node and the end marker. Files store links as fields or as elements; the model
 * doesn't distinguish them.
 */
@ComplexFieldHyperlinkIdentity.identifyAndRegister
export class ComplexFieldHyperlink extends FieldLockNode {
  /** The address or path of the target: set on the link itself, or from its relationship. */
  @orFromRelationship @hasType("string") accessor link: string | undefined;
  /** The id of the relationship with the target. */
  @field @hasType("string") accessor id: string | undefined;
  /** The name of a bookmark in the linked file, or in the document itself if there is no `link`. */
  @revisionable @hasType("string") accessor anchor: string | undefined;
  @field @hasType("string") accessor tooltip: string | undefined;
  /** The frame or window to open the target in. */
  @field @hasType("string") accessor tgtFrame: string | undefined;
  @field @hasType("string") accessor docLocation: string | undefined;
  @field @hasType("boolean") accessor history: boolean | undefined;
  /** All other switches of the instruction, unchanged. */
  @field @hasType("string") accessor otherSwitches: string | undefined;

  /** Returns the displayed target. Includes a revision of it, unless the original document is displayed. */
  getLink(): string | undefined {
    return valueWithAppliedChange(this, "link");
  }
  getAnchor(): string | undefined {
    return valueWithAppliedChange(this, "anchor");
  }

  get anchorNode(): BookmarkNode | undefined {
    return this.hasRoot ? (this.root.bookmarks?.getByName(this.getAnchor()) as BookmarkNode | undefined) : undefined;
  }

  override get instrText(): string[] {
    return [this.#instructionFor(this.getLink(), this.getAnchor())];
  }

  /** The instructions before and after a revision of the target. They are equal if there is no such change. */
  get trackedInstructions(): [original: string, changed: string] {
    const original = this.#instructionFor(this.link, this.anchor);
    if (!this.change) return [original, original];
    const { link, anchor } = this.change.result;
    return [original, this.#instructionFor(link, anchor)];
  }

  #instructionFor(link: string | undefined, anchor: string | undefined): string {
    const { tooltip, tgtFrame, otherSwitches } = this;
    return buildHyperlinkInstruction({ link, anchor, tooltip, tgtFrame, otherSwitches });
  }
}

function orFromRelationship(
  target: ClassAccessorDecoratorTarget<ComplexFieldHyperlink, string | undefined>,
  context: ClassAccessorDecoratorContext<ComplexFieldHyperlink, string | undefined>,
): ClassAccessorDecoratorResult<ComplexFieldHyperlink, string | undefined> {
  const own = revisionable(target, context);
  return {
    ...own,
    get() {
      return own.get!.call(this) ?? (this.id ? this.currentRels?.get(this.id)?.target : undefined);
    },
  };
}
