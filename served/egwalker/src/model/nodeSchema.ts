/*
 * Defines the node types of a document tree, each registered under the short name that snapshots
 * carry as `_tp`. Loading the module also gives `EgTreeNode` its default head and tail classes, so
 * it must be imported before trees are built.
 */
import { VError } from "@zorvy/utils";
import type { EgSnapshotOptions } from "./EgModelNode.ts";
import { EgTreeNode } from "./EgTreeNode.ts";
import { egTreeNodeStore } from "./EgTreeNodeStore.ts";
import { egNodeType } from "./egNodeTypes.ts";
import { serializeField } from "./fields.ts";

/** The head or tail of a list of children. Exists as long as its parent. */
abstract class FixedNode extends EgTreeNode {
  static override readonly isLeaf = true;

  override unchain(): never {
    throw new VError("can not unchan fixed node");
  }
}

@egNodeType("H")
export class HeadNode extends FixedNode {}

@egNodeType("T")
export class TailNode extends FixedNode {
  override appendTarget(): never {
    throw new VError("Cannot append to a tail node");
  }
}

// Both classes extend `EgTreeNode`, so it can only receive them once they are defined.
EgTreeNode.Head = HeadNode;
EgTreeNode.Tail = TailNode;

@egNodeType("DN")
export class DocumentNode extends EgTreeNode {
  constructor(id?: string) {
    super(id);
    // Creating a document makes it the root of the shared store.
    egTreeNodeStore.setRoot(this);
  }

  override get root(): this {
    return this;
  }

  override get isRoot(): boolean {
    return true;
  }
}

@egNodeType("SN")
export class SectionNode extends EgTreeNode {}

/** The paragraph mark. */
@egNodeType("GN")
export class ParagraphTailNode extends TailNode {}

@egNodeType("PN")
export class ParagraphNode extends EgTreeNode {
  /**
   * Replaces the default tail for paragraphs only. It still refuses nodes behind it, as it extends
   * `TailNode`.
   */
  static override readonly Tail = ParagraphTailNode;
}

@egNodeType("TN")
export class TextNode extends EgTreeNode {
  static override readonly isLeaf = true;

  @serializeField("_txt")
  accessor text = "";

  setText(text: string): this {
    this.text = text;
    return this;
  }

  /** Ignores the text. */
  override hash(options: EgSnapshotOptions = {}): string {
    // Excludes the member by its own name, not by its alias `_txt`, so texts "a" and "b" give
    // equal hashes.
    return super.hash({ ...options, excludeKeys: (options.excludeKeys ?? new Set()).add("text") });
  }
}

/** An object within text, such as a picture. */
@egNodeType("IN")
export class InlineNode extends EgTreeNode {
  static override readonly isLeaf = true;
}
