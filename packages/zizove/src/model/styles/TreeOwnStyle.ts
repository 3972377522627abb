import type { StyleClass, StyleKind } from "../documentStyles/StyleClass.ts";
import type { ChangeRevisionNode } from "../revisions/ChangeRevisionNode.ts";
import type { StyleRecord } from "./StyleRecord.ts";
import { TreeBaseStyle } from "./TreeBaseStyle.ts";

/** The formatting of a node that can have own formatting, including inherited formatting. */
export abstract class TreeOwnStyle<Own extends StyleRecord = StyleRecord> extends TreeBaseStyle {
  /** The own formatting of the node. */
  abstract accessor ownStyles: Own;

  setOwnStyles(styles: Own): this {
    this.ownStyles = styles;
    return this;
  }

  override get effectiveChange(): ChangeRevisionNode | undefined {
    return this.ownStyles.effectiveChange;
  }

  /** The default styles of the document, or `undefined` if the own formatting refers to a style. */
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
