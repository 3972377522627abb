import { nodeField, serializeAs } from "../../common/fields.ts";
import { TableCellIdentity, TableRowIdentity } from "../../common/identities.ts";
import { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import type { ShadingStyle } from "../properties/ShadingStyle.ts";
import { TableCellTreeStyle } from "../styles/TableCellTreeStyle.ts";
import { CellEdge } from "./CellEdge.ts";
import type { EffectiveCellMeta } from "./EffectiveCellMeta.ts";
import { resolveBorderConflict } from "./resolveBorderConflict.ts";
import type { CellBorders } from "./TableDisplay.ts";
import type { TableNode } from "./TableNode.ts";
import type { TableRowNode } from "./TableRowNode.ts";
import { cellConditionalMask } from "./tableDisplayStyles.ts";

/**
 * A cell of a table, with paragraphs and other tables in it.
 *
 * Merged cells all stay in the table: each says whether it continues the one to its left or the one above. How far a
 * merged area goes is counted from that, so it can't be wrong.
 */
@TableCellIdentity.identifyAndRegister
export class TableCellNode extends ModelTreeNode {
  #continuesLeft = false;
  #continuesAbove = false;

  /** The cell's own properties, and the lookup of those that it inherits. */
  @nodeField(() => TableCellTreeStyle, { keepsNode: true, madeOnUse: true })
  accessor styles!: TableCellTreeStyle;

  override get length(): number {
    return 0;
  }

  get tableRow(): TableRowNode | undefined {
    const { parent } = this;
    return TableRowIdentity.is(parent) ? (parent as TableRowNode) : undefined;
  }
  get table(): TableNode | undefined {
    return this.tableRow?.table;
  }

  /** How many columns the cell covers; 0 when it is covered from the left. Only whether it is 0 can be set. */
  @serializeAs((cell: TableCellNode) => (cell.continuesLeft ? 0 : 1))
  get colSpan(): number {
    return this.meta?.colSpan ?? (this.#continuesLeft ? 0 : 1);
  }
  set colSpan(columns: number | undefined) {
    if (this.#continuesLeft === (columns === 0)) return;
    this.#continuesLeft = !this.#continuesLeft;
    this.#mergeChanged();
  }

  /** How many rows the cell covers; 0 when it is covered from above. Only whether it is 0 can be set. */
  @serializeAs((cell: TableCellNode) => (cell.continuesAbove ? 0 : 1))
  get rowSpan(): number {
    return this.meta?.rowSpan ?? (this.#continuesAbove ? 0 : 1);
  }
  set rowSpan(rows: number | undefined) {
    if (this.#continuesAbove === (rows === 0)) return;
    this.#continuesAbove = !this.#continuesAbove;
    this.#mergeChanged();
  }

  /** Whether the cell is marked as merged with the one to its left, and with the one above. */
  get continuesLeft(): boolean {
    return this.#continuesLeft;
  }
  get continuesAbove(): boolean {
    return this.#continuesAbove;
  }

  #mergeChanged(): void {
    this.markChanged();
    this.table?.cellsChanged();
  }

  /** The cell's place in its table. */
  get meta(): EffectiveCellMeta | undefined {
    return this.table?.meta.metaByCell.get(this);
  }
  get isMerged(): boolean {
    return this.meta?.isMerged ?? false;
  }
  /** Whether another cell covers this one. */
  get isInvisible(): boolean {
    return this.meta?.isVisible === false;
  }

  /** The cell's place in the table as displayed; none while tracked changes hide the cell. */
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

  /** The parts of the table style that apply to the cell, beside those of its row: see `TableStyleMask`. */
  get effectiveCnfStyle(): number {
    const display = this.table?.display;
    const place = display?.meta.metaByCell.get(this);
    return place ? cellConditionalMask(place.colIndex, place.edgeMask, display!.stripes) : 0;
  }

  /** The borders that the cell asks for. Its neighbours may ask for stronger ones. */
  get effectiveTcBorders(): CellBorders {
    const own = this.styles.ownStyles.displayed("tcPr")?.tcBorders;
    const inherited = this.table?.display.bordersAt(
      this.effectiveMeta?.edgeMask ?? CellEdge.None,
      this.effectiveCnfStyle | this.tableRow!.effectiveCnfStyle,
    );
    if (!own) return inherited ?? {};
    return {
      left: own.left ?? inherited?.left,
      right: own.right ?? inherited?.right,
      top: own.top ?? inherited?.top,
      bottom: own.bottom ?? inherited?.bottom,
      tl2br: own.tl2br ?? inherited?.tl2br,
      tr2bl: own.tr2bl ?? inherited?.tr2bl,
    };
  }

  /** The borders that are drawn around the cell. */
  get effectiveVisualBorders(): CellBorders {
    const own = this.effectiveTcBorders;
    const place = this.effectiveMeta;
    if (!place) return own;
    const { matrix } = place.grid;
    const { rowIndex, colIndex } = place;
    const bordersOf = (row: number, column: number) => matrix[row]?.[column]?.positionNode.effectiveTcBorders;
    return {
      left: strongerOf(own.left, bordersOf(rowIndex, colIndex - 1)?.right),
      right: strongerOf(own.right, bordersOf(rowIndex, colIndex + 1)?.left),
      top: strongerOf(own.top, bordersOf(rowIndex - 1, colIndex)?.bottom),
      bottom: strongerOf(own.bottom, bordersOf(rowIndex + 1, colIndex)?.top),
    };
  }

  get vAlign(): string | undefined {
    return this.styles.getTableCellStyle("vAlign");
  }
  get shd(): ShadingStyle | undefined {
    return this.styles.tableCellShading;
  }
  /** The distances between the borders and the content in pixels. */
  get tcMar() {
    const margin = (side: "start" | "top" | "end" | "bottom") => this.styles.getTableCellMargins(side)?.value ?? 0;
    return { start: margin("start"), top: margin("top"), end: margin("end"), bottom: margin("bottom") };
  }
  /** The width that the cell asks for, in pixels. */
  get width(): number | undefined {
    return this.styles.getTableCellStyle("tcW.value");
  }
}

function strongerOf<Border extends CellBorders["left"]>(own: Border, neighbour: Border): Border {
  return own && neighbour ? (resolveBorderConflict(own, neighbour) as Border) : (own ?? neighbour);
}
