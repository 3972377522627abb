import { clamp } from "@zorvy/utils";
import { nodeField } from "../../common/fields.ts";
import { TableIdentity, TableRowIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { TableStylingProps } from "../properties/TableStylingProps.ts";
import { TableRowTreeStyle } from "../styles/TableRowTreeStyle.ts";
import type { GridSpan } from "./makeContinuations.ts";
import { TableContainer } from "./TableContainer.ts";
import type { TableNode } from "./TableNode.ts";
import { rowConditionalMask } from "./tableDisplayStyles.ts";

/** Three quarters of an inch on each side of a cell. More would leave pages no room for text. */
const MOST_SPACING = 72;

/** A row of a table. Its children are its cells. */
@TableRowIdentity.identifyAndRegister
export class TableRowNode extends TableContainer {
  /** The row's own properties, and the lookup of those that it inherits. */
  @nodeField(() => TableRowTreeStyle, { keepsNode: true, madeOnUse: true })
  accessor styles!: TableRowTreeStyle;
  /** What the row has in place of the table's borders and margins. It is only shown: a save writes what was read. */
  @nodeField(() => TableStylingProps) accessor tblPrEx: TableStylingProps | undefined;

  #compactGridSpans: Map<ModelTreeNode, GridSpan> | undefined;

  /**
   * Notes that the row lacks the cells for the further columns of a cell. They are made when it is written to a chunk.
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

  /** The parts of the table style that apply to the row where it is displayed: see `TableStyleMask`. */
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
    return spacing && clamp(spacing, 0, MOST_SPACING);
  }
}
