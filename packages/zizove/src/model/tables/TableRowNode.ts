import { clamp } from "@zorvy/utils";
import { nodeField } from "../../common/fields.ts";
import { TableIdentity, TableRowIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { TableStylingProps } from "../properties/TableStylingProps.ts";
import { TableRowTreeStyle } from "../styles/TableRowTreeStyle.ts";
import type { GridSpan } from "./createContinuationCells.ts";
import { TableContainer } from "./TableContainer.ts";
import type { TableNode } from "./TableNode.ts";
import { rowConditionalMask } from "./tableDisplayStyles.ts";

/** Maximum cell spacing in pixels: 0.75 inches on each side of a cell. More would leave no space for text. */
const MAX_SPACING = 72;

/** A table row. Its children are its cells. */
@TableRowIdentity.identifyAndRegister
export class TableRowNode extends TableContainer {
  /** The direct formatting of the row, and access to inherited formatting. */
  @nodeField(() => TableRowTreeStyle, { keepsNode: true, madeOnUse: true })
  accessor styles!: TableRowTreeStyle;
  /**
   * Exceptions for this row from the borders and margins of the table. Only used for display: a save writes the
   * original element.
   */
  @nodeField(() => TableStylingProps) accessor tblPrEx: TableStylingProps | undefined;

  #compactGridSpans: Map<ModelTreeNode, GridSpan> | undefined;

  /**
   * Registers that the row has no cells for the further columns of a cell. They are created when the row is written to
   * a chunk.
   */
  registerCompactGridSpan(cell: ModelTreeNode, span: GridSpan): void {
    (this.#compactGridSpans ??= new Map()).set(cell, span);
  }
  compactGridSpanFor(cell: ModelTreeNode): GridSpan | undefined {
    return this.#compactGridSpans?.get(cell);
  }

  override get table(): TableNode | undefined {
    const { parent } = this;
    return TableIdentity.is(parent) ? parent : undefined;
  }

  /** The parts of the table style that apply to the row as it is displayed: see `TableStyleMask`. */
  get effectiveCnfStyle(): number {
    const display = this.table?.display;
    const index = display?.meta.rowIndexByRow.get(this);
    if (!display || index === undefined) return 0;
    return rowConditionalMask(index, index === display.meta.rowsCount - 1, display.stripes);
  }

  get height(): number | undefined {
    return this.styles.getTableRowStyle("trHeight.val");
  }
  /** "exact", "atLeast" or "auto". */
  get heightRule(): string | undefined {
    return this.styles.getTableRowStyle("trHeight.hRule");
  }
  get jc(): string | undefined {
    return this.styles.getTableRowStyle("jc");
  }
  /** The distance between the cells in pixels. */
  get cellSpacing(): number | undefined {
    const spacing = this.styles.tableCellSpacing?.value;
    return spacing && clamp(spacing, 0, MAX_SPACING);
  }
}
