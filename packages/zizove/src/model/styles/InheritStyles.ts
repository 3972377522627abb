import { compareStructural } from "@zorvy/signals";
import { pickDefined } from "@zorvy/utils";
import { BasedNode } from "../../common/BasedNode.ts";
import { nodeField } from "../../common/fields.ts";
import { ModelNode } from "../../common/ModelNode.ts";
import { findNodeType } from "../../common/nodeTypes.ts";
import type { ChangeRevisionNode } from "../revisions/ChangeRevisionNode.ts";
import type { CharValue, ParagraphValue, TableCellValue, TableRowValue, TableValue } from "./styleValues.ts";

/** The groups that formatting falls into: of characters, paragraphs, tables, rows and cells. */
export type StyleGroup = "rPr" | "pPr" | "tblPr" | "trPr" | "tcPr";

/**
 * Tells the properties of the formatting: those of a record, of a style of the document, or of a place in the text.
 * Each is named by its path in its group, "sz" or "rFonts.value". Nobody may change what a lookup returns.
 *
 * Inside tables, `mask` says which parts of a table style apply: see `TableStyleMask`.
 */
export abstract class InheritStyles extends BasedNode {
  /** A tracked change of the properties held here, which themselves are those from before the change. */
  @nodeField(() => findNodeType("ChangeRevisionNode"), { destroysReplaced: true })
  accessor change: ChangeRevisionNode | undefined;

  /** The change, while tracked changes are shown as such. */
  get effectiveChange(): ChangeRevisionNode | undefined {
    return this.change && this.hasRoot ? this.root.revisions?.forDisplay(this.change) : undefined;
  }

  /**
   * The first value along the way from here to the document's defaults; for "tabs" what all on the way say together.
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

  /** Whether another node, or plain data, says the same. */
  isEqual(other: object): boolean {
    if (other instanceof ModelNode) return compareStructural(this.data(), other.data());
    return compareStructural(this.data(), pickDefined(other));
  }
}
