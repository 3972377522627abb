import { untracked } from "@zorvy/signals";
import { displayedTree } from "../../common/displayedTree.ts";
import { takeTimestamp } from "../../common/modelClock.ts";
import type { BorderStyle } from "../properties/BorderStyle.ts";
import type { ShadingStyle } from "../properties/ShadingStyle.ts";
import { tableStyleFlags } from "../properties/TableStyleMask.ts";
import type { TableStylingProps } from "../properties/TableStylingProps.ts";
import { quickGet } from "../styles/quickGet.ts";
import type { TableCellValue, TableValue } from "../styles/styleValues.ts";
import { CellEdge } from "./CellEdge.ts";
import { calcGridWithAppliedRevisions } from "./calcGridWithAppliedRevisions.ts";
import type { EffectiveCellMeta } from "./EffectiveCellMeta.ts";
import type { TableNode } from "./TableNode.ts";
import { TableNodeMeta } from "./TableNodeMeta.ts";
import { cellConditionalMask, rowConditionalMask, type TableBanding } from "./tableDisplayStyles.ts";

/** The borders of a cell. Sides without a border are `undefined`. */
export interface CellBorders {
  readonly left?: BorderStyle;
  readonly right?: BorderStyle;
  readonly top?: BorderStyle;
  readonly bottom?: BorderStyle;
  readonly tl2br?: BorderStyle;
  readonly tr2bl?: BorderStyle;
}

/** The formatting that a cell inherits from its table and the table style. */
export interface InheritedCellFormat {
  readonly borders: CellBorders;
  readonly shd: ShadingStyle | undefined;
  readonly vAlign: string | undefined;
  /** The distances between the borders and the content in pixels. */
  readonly margins: CellMargins;
}

export interface CellMargins {
  readonly start: number;
  readonly top: number;
  readonly end: number;
  readonly bottom: number;
}

/** The margins if neither the cell nor its table or style sets any: 1.9 mm at the sides. */
const impliedMargins: CellMargins = { start: 7.2, top: 0, end: 7.2, bottom: 0 };

/** Data of a table that its cells need for layout. Valid until anything in a document changes. */
export class TableDisplay {
  readonly madeAt = takeTimestamp();

  #meta: TableNodeMeta | undefined;
  #grid: readonly number[] | undefined;
  #stripes: TableBanding | undefined;
  /** The inherited formatting by the exceptions of the row, and by the position in the table. */
  readonly #formats = new Map<TableStylingProps | undefined, Map<number, InheritedCellFormat>>();
  readonly #styleValues = new Map<string, any>();

  constructor(readonly table: TableNode) {}

  /** The displayed rows and columns. */
  get meta(): TableNodeMeta {
    const { table } = this;
    const showsOriginal = table.hasRoot && table.root.revisions?.appliesChanges === false;
    if (!displayedTree() && !showsOriginal) return table.meta;
    return (this.#meta ??= untracked(() => TableNodeMeta.displayed(table)));
  }

  /** The widths of the displayed columns. */
  get grid(): readonly number[] | undefined {
    return (this.#grid ??= untracked(() => this.#findGrid()));
  }

  #findGrid(): readonly number[] | undefined {
    const { table } = this;
    const revisions = table.hasRoot ? table.root.revisions : undefined;
    if (revisions?.hidesInsertions) return table.orignialGrid ?? calcGridWithAppliedRevisions(table, false).grid;
    return revisions?.hidesDeletions ? calcGridWithAppliedRevisions(table, true).grid : table.grid;
  }

  get stripes(): TableBanding {
    return (this.#stripes ??= untracked(() => this.#findStripes()));
  }

  #findStripes(): TableBanding {
    const { styles, rowBandSize, colBandSize } = this.table;
    const shownParts = styles.ownStyles.tblLook;
    return {
      rowBandSize,
      colBandSize,
      hasHeaderRow: (shownParts & tableStyleFlags.firstRow) !== 0,
      hasHeaderColumn: (shownParts & tableStyleFlags.firstCol) !== 0,
    };
  }

  /** Returns the parts of the table style that apply to a cell, including those of its row: see `TableStyleMask`. */
  cnfStyleAt({ colIndex, rowIndex, edgeMask }: EffectiveCellMeta): number {
    return (
      cellConditionalMask(colIndex, edgeMask, this.stripes) |
      rowConditionalMask(rowIndex, (edgeMask & CellEdge.Bottom) !== 0, this.stripes)
    );
  }

  /** Returns the formatting that a cell inherits from the table and its style. */
  formatAt(place: EffectiveCellMeta): InheritedCellFormat {
    return this.formatWith(place.edgeMask, this.cnfStyleAt(place), place.positionNode.tableRow?.tblPrEx);
  }

  /** Like `formatAt`, for a cell at these edges of the table, with these parts of the table style. */
  formatWith(edgeMask: number, cnfStyle: number, exceptions: TableStylingProps | undefined): InheritedCellFormat {
    let looks = this.#formats.get(exceptions);
    if (!looks) this.#formats.set(exceptions, (looks = new Map()));
    const key = (cnfStyle << 4) | edgeMask;
    let formatting = looks.get(key);
    if (!formatting) looks.set(key, (formatting = untracked(() => this.#findFormat(edgeMask, cnfStyle, exceptions))));
    return formatting;
  }

  /** Caches each property, because some programs write exceptions to every row of a table. */
  #lookUp(group: "tblPr" | "tcPr", path: string, cnfStyle: number): any {
    const key = `${group} ${path} ${cnfStyle}`;
    if (!this.#styleValues.has(key)) this.#styleValues.set(key, this.table.styles.lookUp(group, path, cnfStyle));
    return this.#styleValues.get(key);
  }

  #findFormat(edgeMask: number, cnfStyle: number, exceptions: TableStylingProps | undefined): InheritedCellFormat {
    const ofCells = <Path extends string>(path: Path): TableCellValue<Path> => this.#lookUp("tcPr", path, cnfStyle);
    const ofTable = <Path extends string>(path: Path): TableValue<Path> =>
      quickGet(exceptions, path) ?? this.#lookUp("tblPr", path, cnfStyle);
    const border = (side: "left" | "right" | "top" | "bottom", edge: number, inside: "insideH" | "insideV") =>
      ofCells(`tcBorders.${side}`) ?? ofTable(`tblBorders.${edgeMask & edge ? side : inside}`);
    const margin = (side: keyof CellMargins) =>
      (ofCells(`tcMar.${side}`) ?? ofTable(`tblCellMar.${side}`))?.value ?? impliedMargins[side];
    return {
      borders: {
        left: border("left", CellEdge.Left, "insideV"),
        right: border("right", CellEdge.Right, "insideV"),
        top: border("top", CellEdge.Top, "insideH"),
        bottom: border("bottom", CellEdge.Bottom, "insideH"),
        tl2br: ofCells("tcBorders.tl2br"),
        tr2bl: ofCells("tcBorders.tr2bl"),
      },
      shd: ofCells("shd"),
      vAlign: ofCells("vAlign"),
      margins: { start: margin("start"), top: margin("top"), end: margin("end"), bottom: margin("bottom") },
    };
  }
}
