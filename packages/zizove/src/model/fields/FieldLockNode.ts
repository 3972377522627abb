import { type AnchorEndNode, AnchorNode } from "../../common/AnchorNode.ts";
import { field, hasType } from "../../common/fields.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { isLinkInToc } from "../styles/findRunLayer.ts";
import { getOwnRunProps } from "../styles/getOwnRunProps.ts";
import { ComplexFieldEnd } from "./ComplexFieldEnd.ts";

/** The start marker of a field. Its result is between this node and the end marker. */
export abstract class FieldLockNode extends AnchorNode {
  /** Whether the result is excluded from updates. */
  @field @hasType("boolean") accessor fldLock: boolean | undefined;
  /** Whether the result is outdated. */
  @field @hasType("boolean") accessor dirty: boolean | undefined;

  /** The instruction, split into parts as in the file. */
  abstract get instrText(): readonly string[];

  /** Whether the field counts as a single character, regardless of its result. */
  get isAtomic(): boolean {
    return false;
  }

  override get length(): number {
    return this.isAtomic ? 1 : 0;
  }

  override get inlineNextSibling(): ModelTreeNode | undefined {
    return this.isAtomic ? this.end : this.nextSibling;
  }

  /**
   * Links are formatted differently within a table of contents. Their formatting must therefore be updated when a table
   * of contents starts or stops covering them.
   */
  protected override updateNode(node: ModelTreeNode): void {
    const styleId = node.hasRoot ? getOwnRunProps(node)?.styleId : undefined;
    if (styleId && isLinkInToc(node, node.root.styles?.getById(styleId))) node.markChanged();
  }

  protected getEndNode(): AnchorEndNode {
    return new ComplexFieldEnd();
  }
}
