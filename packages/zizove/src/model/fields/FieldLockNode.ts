import { type AnchorEndNode, AnchorNode } from "../../common/AnchorNode.ts";
import { field, holds } from "../../common/fields.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { ownRunProps } from "../styles/ownRunProps.ts";
import { isLinkInToc } from "../styles/runLayer.ts";
import { ComplexFieldEnd } from "./ComplexFieldEnd.ts";

/** The beginning of a field. Its result are the nodes up to its end. */
export abstract class FieldLockNode extends AnchorNode {
  /** Whether the result stays as it is when fields are updated. */
  @field @holds("boolean") accessor fldLock: boolean | undefined;
  /** Whether the result is out of date. */
  @field @holds("boolean") accessor dirty: boolean | undefined;

  /** The instruction, in the pieces that the file has it in. */
  abstract get instrText(): readonly string[];

  /** Whether the field counts as one character, whatever its result. */
  get isAtomic(): boolean {
    return false;
  }

  override get length(): number {
    return this.isAtomic ? 1 : 0;
  }

  override get inlineNextSibling(): ModelTreeNode | undefined {
    return this.isAtomic ? this.end : this.nextSibling;
  }

  /** A link in a table of contents looks otherwise than elsewhere, also if that begins or ends in another paragraph. */
  protected override updateNode(node: ModelTreeNode): void {
    const styleId = node.hasRoot ? ownRunProps(node)?.styleId : undefined;
    if (styleId && isLinkInToc(node, node.root.styles?.getById(styleId))) node.markChanged();
  }

  protected getEndNode(): AnchorEndNode {
    return new ComplexFieldEnd();
  }
}
