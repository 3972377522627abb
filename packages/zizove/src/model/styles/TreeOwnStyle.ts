import type { StyleClass, StyleKind } from "../documentStyles/StyleClass.ts";
import type { ChangeRevisionNode } from "../revisions/ChangeRevisionNode.ts";
import type { StyleRecord } from "./StyleRecord.ts";
import { TreeBaseStyle } from "./TreeBaseStyle.ts";

/** The formatting at a node that can have some of its own, with all that it inherits. */
export abstract class TreeOwnStyle<Own extends StyleRecord = StyleRecord> extends TreeBaseStyle {
  /** The node's own formatting. */
  abstract accessor ownStyles: Own;

  setOwnStyles(styles: Own): this {
    this.ownStyles = styles;
    return this;
  }

  override get effectiveChange(): ChangeRevisionNode | undefined {
    return this.ownStyles.effectiveChange;
  }

  /** The document's default styles, where the own formatting names none. */
  get defaultCharStyleClass(): StyleClass | undefined {
    return this.ownStyles.getCharStyle("styleId") ? undefined : this.#getDefault("character");
  }
  get defaultParagraphStyleClass(): StyleClass | undefined {
    return this.ownStyles.getParagraphStyle("styleId") ? undefined : this.#getDefault("paragraph");
  }
  get defaultTableStyleClass(): StyleClass | undefined {
    return this.ownStyles.getTableStyle("styleId") ? undefined : this.#getDefault("table");
  }
  #getDefault(kind: StyleKind): StyleClass | undefined {
    return this.hasRoot ? this.root.styles?.getDefault(kind) : undefined;
  }
}
