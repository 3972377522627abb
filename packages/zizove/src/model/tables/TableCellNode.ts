import { action } from "@zorvy/signals";
import { hasType, nodeField, serializeAs } from "../../common/fields.ts";
import { ParagraphIdentity, TableCellIdentity, TableRowIdentity } from "../../common/identities.ts";
import { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { BorderStyle } from "../properties/BorderStyle.ts";
import type { ShadingStyle } from "../properties/ShadingStyle.ts";
import type { TableCellStylingProps } from "../properties/TableCellStylingProps.ts";
import { peekOwnStyles } from "../styles/peekOwnStyles.ts";
import { TableCellTreeStyle } from "../styles/TableCellTreeStyle.ts";
import type { EffectiveCellMeta } from "./EffectiveCellMeta.ts";
import { resolveBorderConflict } from "./resolveBorderConflict.ts";
import type { CellBorders, CellMargins, InheritedCellFormat } from "./TableDisplay.ts";
import type { TableNode } from "./TableNode.ts";
import type { TableRowNode } from "./TableRowNode.ts";
import { cellConditionalMask } from "./tableDisplayStyles.ts";

/**
 * A table cell, which contains paragraphs and other tables.
 *
 * Merged cells all remain in the table. Each stores whether it continues the cell to its left or the one above. The
 * size of the merged area is calculated from that, so it is always consistent.
 */
@TableCellIdentity.identifyAndRegister
export class TableCellNode extends ModelTreeNode {
  #continuesLeft = false;
  #continuesAbove = false;
  #defaultBorder: BorderStyle | undefined;

  /** The direct formatting of the cell, and access to inherited formatting. */
  @nodeField(() => TableCellTreeStyle, { keepsNode: true, madeOnUse: true })
  accessor styles!: TableCellTreeStyle;

  override get length(): number {
    return 0;
  }

  get tableRow(): TableRowNode | undefined {
    const { parent } = this;
    return TableRowIdentity.is(parent) ? parent : undefined;
  }
  get table(): TableNode | undefined {
    return this.tableRow?.table;
  }

  /** Whether the cell contains anything besides a single empty paragraph. */
  get hasContent(): boolean {
    const { firstChild, lastChild } = this;
    return firstChild !== lastChild || (ParagraphIdentity.is(firstChild) && firstChild.hasContent);
  }

  /**
   * The number of columns that the cell covers; 0 if it continues the cell to its left. Setting it only distinguishes 0
   * from other values.
   */
  @serializeAs((cell: TableCellNode) => (cell.continuesLeft ? 0 : 1))
  @hasType("number")
  get colSpan(): number {
    return this.meta?.colSpan ?? (this.#continuesLeft ? 0 : 1);
  }
  set colSpan(columns: number | undefined) {
    if (this.#continuesLeft === (columns === 0)) return;
    this.#continuesLeft = !this.#continuesLeft;
    this.#mergeChanged();
  }

  /**
   * The number of rows that the cell covers; 0 if it continues the cell above. Setting it only distinguishes 0 from
   * other values.
   */
  @serializeAs((cell: TableCellNode) => (cell.continuesAbove ? 0 : 1))
  @hasType("number")
  get rowSpan(): number {
    return this.meta?.rowSpan ?? (this.#continuesAbove ? 0 : 1);
  }
  set rowSpan(rows: number | undefined) {
    if (this.#continuesAbove === (rows === 0)) return;
    this.#continuesAbove = !this.#continuesAbove;
    this.#mergeChanged();
  }

  /** The spans, in the form that files use. */
  get gridSpan(): number {
    return this.colSpan;
  }
  get vMerge(): "restart" | "continue" | undefined {
    const { rowSpan } = this;
    return rowSpan === 0 ? "continue" : rowSpan > 1 ? "restart" : undefined;
  }

  /** Whether the cell is marked as merged with the cell to its left, and with the cell above. */
  get continuesLeft(): boolean {
    return this.#continuesLeft;
  }
  get continuesAbove(): boolean {
    return this.#continuesAbove;
  }

  @action
  #mergeChanged(): void {
    this.markChanged();
    this.table?.cellsChanged();
  }

  /** The position of the cell in its table. */
  get meta(): EffectiveCellMeta | undefined {
    return this.table?.meta.metaByCell.get(this);
  }
  get isMerged(): boolean {
    return this.meta?.isMerged ?? false;
  }
  /** Whether the cell is covered by another one. */
  get isInvisible(): boolean {
    return this.meta?.isVisible === false;
  }

  /** The position of the cell in the displayed table, or `undefined` while revisions hide it. */
  get effectiveMeta(): EffectiveCellMeta | undefined {
    return this.table?.display.meta.metaByCell.get(this);
  }
  get effectiveColSpan(): number {
    return this.effectiveMeta?.colSpan ?? 1;
  }
  get effectiveRowSpan(): number {
    return this.effectiveMeta?.rowSpan ?? 1;
  }
  get effectiveIsMerged(): boolean {
    return this.effectiveMeta?.isMerged ?? false;
  }
  get effectiveIsInvisible(): boolean {
    return this.effectiveMeta?.isVisible === false;
  }

  /** The parts of the table style that apply to the cell, without those of its row: see `TableStyleMask`. */
  get effectiveCnfStyle(): number {
    const display = this.table?.display;
    const place = display?.meta.metaByCell.get(this);
    return place ? cellConditionalMask(place.colIndex, place.edgeMask, display!.stripes) : 0;
  }

  /** The direct formatting of the cell as it is displayed. */
  get #ownProps(): TableCellStylingProps | undefined {
    const own = peekOwnStyles(this);
    // Checked first, because most cells have no direct formatting, and reading it would create nodes.
    return own?.tcPr || own?.change ? this.styles.ownStyles.displayed("tcPr") : undefined;
  }
  /** The formatting that the cell inherits from the table and its style. */
  get #inheritedFormat(): InheritedCellFormat | undefined {
    const place = this.effectiveMeta;
    return place && this.table!.display.formatAt(place);
  }

  get vAlign(): string | undefined {
    return this.#ownProps?.vAlign ?? this.#inheritedFormat?.vAlign;
  }
  get shd(): ShadingStyle | undefined {
    return this.#ownProps?.shd ?? this.#inheritedFormat?.shd;
  }
  /** The distances between the borders and the content in pixels. */
  get tcMar(): CellMargins {
    const { start, top, end, bottom } = this.#inheritedFormat?.margins ?? noMargins;
    const own = this.#ownProps?.tcMar;
    return {
      start: own?.start?.value ?? start,
      top: own?.top?.value ?? top,
      end: own?.end?.value ?? end,
      bottom: own?.bottom?.value ?? bottom,
    };
  }

  /**
   * The borders that the cell itself sets or inherits, in the stored and in the displayed table. Adjacent cells can
   * have borders that take precedence.
   */
  get tcBorders(): CellBorders {
    return this.#bordersAt(this.meta);
  }
  get effectiveTcBorders(): CellBorders {
    return this.#bordersAt(this.effectiveMeta);
  }

  /** Returns the borders that the cell would have at these edges of the table, with these parts of the table style. */
  resolveCellBorders(edgeMask: number, cnfStyle = this.effectiveCnfStyle): CellBorders {
    const formatting = this.table?.display.formatWith(edgeMask, cnfStyle, this.tableRow?.tblPrEx);
    return this.#withOwnBorders(formatting?.borders ?? noBorders);
  }

  /** The borders that are drawn around the cell, in the stored and in the displayed table. */
  get visualBorders(): CellBorders {
    return this.#drawnBordersAt(this.meta);
  }
  get effectiveVisualBorders(): CellBorders {
    return this.#drawnBordersAt(this.effectiveMeta);
  }

  #bordersAt(place: EffectiveCellMeta | undefined): CellBorders {
    return this.#withOwnBorders(place ? this.table!.display.formatAt(place).borders : noBorders);
  }

  #drawnBordersAt(place: EffectiveCellMeta | undefined): CellBorders {
    const own = this.#bordersAt(place);
    if (!place) return own;
    const bordersAt = (rows: number, columns: number): CellBorders | undefined => {
      const neighbour = place.neighbourAt(rows, columns);
      if (!neighbour) return undefined;
      return neighbour.positionNode.#bordersAt(neighbour);
    };
    return {
      ...own,
      left: strongerOf(own.left, bordersAt(0, -1)?.right),
      right: strongerOf(own.right, bordersAt(0, 1)?.left),
      top: strongerOf(own.top, bordersAt(-1, 0)?.bottom),
      bottom: strongerOf(own.bottom, bordersAt(1, 0)?.top),
    };
  }

  #withOwnBorders(inherited: CellBorders): CellBorders {
    const own = this.#ownProps?.tcBorders;
    if (!own) return inherited;
    return {
      left: own.left ?? inherited.left,
      right: own.right ?? inherited.right,
      top: own.top ?? inherited.top,
      bottom: own.bottom ?? inherited.bottom,
      tl2br: own.tl2br ?? inherited.tl2br,
      tr2bl: own.tr2bl ?? inherited.tr2bl,
    };
  }

  /** A thin black line for drawing a border where one is needed but none is set. It isn't part of the data. */
  get defaultBorder(): BorderStyle {
    this.#defaultBorder ??= BorderStyle.new({ sz: 1, color: "#000000" }).setBase(this, { isChange: false });
    return this.#defaultBorder;
  }
  set defaultBorder(border: BorderStyle) {
    this.#defaultBorder = border;
  }

  /** The preferred width of the cell in pixels. */
  get width(): number | undefined {
    return this.styles.getTableCellStyle("tcW.value");
  }
  /** The preferred width in any unit, including one that is only kept for saving. Used if the table has no grid. */
  get preferredWidth(): { readonly w?: number; readonly type?: string } | undefined {
    const own = this.#ownProps;
    return own?.tcW ?? own?.unsupported.tcW;
  }
}

const noMargins: CellMargins = { start: 0, top: 0, end: 0, bottom: 0 };
const noBorders: CellBorders = {};

function strongerOf(own: BorderStyle | undefined, neighbour: BorderStyle | undefined): BorderStyle | undefined {
  return own && neighbour ? resolveBorderConflict(own, neighbour) : (own ?? neighbour);
}
