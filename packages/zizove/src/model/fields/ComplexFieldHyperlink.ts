import { field, holds } from "../../common/fields.ts";
import { ComplexFieldHyperlinkIdentity } from "../../common/identities.ts";
import type { BookmarkNode } from "../inline/BookmarkNode.ts";
import { valueWithAppliedChange } from "../revisions/appliedChange.ts";
import { revisionable } from "../revisions/revisionable.ts";
import { FieldLockNode } from "./FieldLockNode.ts";
import { buildHyperlinkInstruction } from "./hyperlinkInstruction.ts";

/** A link, whose text are the nodes up to its end. Files know links as fields and as elements; both become this. */
@ComplexFieldHyperlinkIdentity.identifyAndRegister
export class ComplexFieldHyperlink extends FieldLockNode {
  /** The address or the path that the link leads to: its own, or that of its relationship. */
  @orFromRelationship @holds("string") accessor link: string | undefined;
  /** The relationship that leads to the target. */
  @field @holds("string") accessor id: string | undefined;
  /** A bookmark in the link's target or, without one, in the document itself. */
  @revisionable @holds("string") accessor anchor: string | undefined;
  @field @holds("string") accessor tooltip: string | undefined;
  /** The frame or window that the target opens in. */
  @field @holds("string") accessor tgtFrame: string | undefined;
  @field @holds("string") accessor docLocation: string | undefined;
  @field @holds("boolean") accessor history: boolean | undefined;
  /** What the instruction says beside, as it stands. */
  @field @holds("string") accessor otherSwitches: string | undefined;

  /** The target as the reader sees it, with a tracked change of it applied unless the original is shown. */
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

  /** The instruction before a tracked change of the target and after it. Without a change they are equal. */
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
