import { untracked } from "@zorvy/signals";
import { displayedTree } from "../../common/displayedTree.ts";
import { lookNow } from "../../common/modelClock.ts";
import type { BorderStyle } from "../properties/BorderStyle.ts";
import { tableStyleFlags } from "../properties/TableStyleMask.ts";
import { CellEdge } from "./CellEdge.ts";
import { calcGridWithAppliedRevisions } from "./calcGridWithAppliedRevisions.ts";
import type { TableNode } from "./TableNode.ts";
import { TableNodeMeta } from "./TableNodeMeta.ts";
import type { TableStripes } from "./tableDisplayStyles.ts";

/** The borders of a cell; a side without one has no entry. */
export interface CellBorders {
  readonly left?: BorderStyle;
  readonly right?: BorderStyle;
  readonly top?: BorderStyle;
  readonly bottom?: BorderStyle;
  readonly tl2br?: BorderStyle;
  readonly tr2bl?: BorderStyle;
}

/** What many cells of a table ask of it while it is laid out. It holds until the document changes. */
export class TableDisplay {
  readonly madeAt = lookNow();

  #meta: TableNodeMeta | undefined;
  #grid: readonly number[] | undefined;
  #stripes: TableStripes | undefined;
  readonly #borders = new Map<number, CellBorders>();

  constructor(readonly table: TableNode) {}

  /** The rows and columns that the reader sees. */
  get meta(): TableNodeMeta {
    if (!displayedTree()) return this.table.meta;
    return (this.#meta ??= untracked(() => TableNodeMeta.displayed(this.table)));
  }

  /** The widths of the columns that the reader sees. */
  get grid(): readonly number[] | undefined {
    return (this.#grid ??= untracked(() => this.#findGrid()));
  }

  #findGrid(): readonly number[] | undefined {
    const { table } = this;
    const revisions = table.hasRoot ? table.root.revisions : undefined;
    if (revisions?.hidesInsertions) return table.orignialGrid ?? calcGridWithAppliedRevisions(table, false).grid;
    return revisions?.hidesDeletions ? calcGridWithAppliedRevisions(table, true).grid : table.grid;
  }

  get stripes(): TableStripes {
    return (this.#stripes ??= untracked(() => this.#findStripes()));
  }

  #findStripes(): TableStripes {
    const { styles, rowBandSize, colBandSize } = this.table;
    const shownParts = styles.ownStyles.tblLook;
    return {
      rowBandSize,
      colBandSize,
      hasHeaderRow: (shownParts & tableStyleFlags.firstRow) !== 0,
      hasHeaderColumn: (shownParts & tableStyleFlags.firstCol) !== 0,
    };
  }

  /** The borders that the table and its style give to a cell with these edges and parts of the style. */
  bordersAt(edgeMask: number, cnfStyle: number): CellBorders {
    const place = (cnfStyle << 4) | edgeMask;
    let borders = this.#borders.get(place);
    if (!borders) this.#borders.set(place, (borders = untracked(() => this.#findBorders(edgeMask, cnfStyle))));
    return borders;
  }

  #findBorders(edgeMask: number, cnfStyle: number): CellBorders {
    const { styles } = this.table;
    const ofCell = (side: string): BorderStyle | undefined => styles.getTableCellStyle(`tcBorders.${side}`, cnfStyle);
    const ofTable = (side: string, edge: number, inside: string): BorderStyle | undefined =>
      ofCell(side) ?? styles.getTableStyle(`tblBorders.${edgeMask & edge ? side : inside}`, cnfStyle);
    return {
      left: ofTable("left", CellEdge.Left, "insideV"),
      right: ofTable("right", CellEdge.Right, "insideV"),
      top: ofTable("top", CellEdge.Top, "insideH"),
      bottom: ofTable("bottom", CellEdge.Bottom, "insideH"),
      tl2br: ofCell("tl2br"),
      tr2bl: ofCell("tr2bl"),
    };
  }
}
