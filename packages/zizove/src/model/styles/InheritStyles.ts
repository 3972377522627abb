import { compareStructural } from "@zorvy/signals";
import { pickDefined } from "@zorvy/utils";
import { BasedNode } from "../../common/BasedNode.ts";
import { nodeField } from "../../common/fields.ts";
import { ModelNode } from "../../common/ModelNode.ts";
import { findNodeType } from "../../common/nodeTypes.ts";
import type { ChangeRevisionNode } from "../revisions/ChangeRevisionNode.ts";
import type { CharValue, ParagraphValue, TableCellValue, TableRowValue, TableValue } from "./styleValues.ts";

/** The groups of formatting: that of characters, paragraphs, tables, rows and cells. */
export type StyleGroup = "rPr" | "pPr" | "tblPr" | "trPr" | "tcPr";

/**
 * The base class for everything that has formatting: a record, a style, or a node of the tree. Each property is
 * identified by its path in its group, such as "sz" or "rFonts.value". The returned values must not be modified.
 *
 * Within tables, `mask` contains the parts of a table style that apply: see `TableStyleMask`.
 */
export abstract class InheritStyles extends BasedNode {
  /** A revision of the formatting. The members then have the values from before the change. */
  @nodeField(() => findNodeType("ChangeRevisionNode"), { destroysReplaced: true })
  accessor change: ChangeRevisionNode | undefined;

  /** The change, or `undefined` while revisions aren't displayed. */
  get effectiveChange(): ChangeRevisionNode | undefined {
    return this.change && this.hasRoot ? this.root.revisions?.forDisplay(this.change) : undefined;
  }

  /**
   * Returns the first defined value from here up to the default formatting of the document. For "tabs", merges all
   * values.
   */
  abstract lookUp(group: StyleGroup, path: string, mask?: number): any;

  getCharStyle<Path extends string>(path: Path, mask?: number): CharValue<Path> {
    return this.lookUp("rPr", path, mask);
  }
  getParagraphStyle<Path extends string>(path: Path, mask?: number): ParagraphValue<Path> {
    return this.lookUp("pPr", path, mask);
  }
  getTableStyle<Path extends string>(path: Path, mask?: number): TableValue<Path> {
    return this.lookUp("tblPr", path, mask);
  }
  getTableRowStyle<Path extends string>(path: Path, mask?: number): TableRowValue<Path> {
    return this.lookUp("trPr", path, mask);
  }
  getTableCellStyle<Path extends string>(path: Path, mask?: number): TableCellValue<Path> {
    return this.lookUp("tcPr", path, mask);
  }

  /** Whether another node or plain data has the same formatting. */
  isEqual(other: object): boolean {
    if (other instanceof ModelNode) return compareStructural(this.data(), other.data());
    return compareStructural(this.data(), pickDefined(other));
  }
}
