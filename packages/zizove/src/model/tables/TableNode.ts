import { isTracking, LazyAtom, untracked } from "@zorvy/signals";
import type { Typed } from "@zorvy/xsd-types";
import { field, hasType, nodeField } from "../../common/fields.ts";
import { TableIdentity } from "../../common/identities.ts";
import { isUnchangedSince, takeTimestamp } from "../../common/modelClock.ts";
import type { RevisionNode } from "../revisions/RevisionNode.ts";
import type { TableRevisions } from "../revisions/TableRevisions.ts";
import { TableTreeStyle } from "../styles/TableTreeStyle.ts";
import type { EffectiveCellMeta } from "./EffectiveCellMeta.ts";
import { TableContainer } from "./TableContainer.ts";
import { TableDisplay } from "./TableDisplay.ts";
import { TableNodeMeta } from "./TableNodeMeta.ts";

export type TablePosition = Omit<Typed<"w:CT_TblPPr">, `__${string}`>;

/** A table. Its children are its rows, and each row has one cell for each column that it covers. */
@TableIdentity.identifyAndRegister
export class TableNode extends TableContainer {
  readonly #cellChanges = new LazyAtom("TableNode.meta");
  #meta: TableNodeMeta | undefined;
  #metaCheckedAt = 0;
  #display: TableDisplay | undefined;

  /** The direct formatting of the table, and access to inherited formatting. */
  @nodeField(() => TableTreeStyle, { keepsNode: true, madeOnUse: true })
  accessor styles!: TableTreeStyle;
  /** The widths of the columns in pixels. */
  @field @hasType(["number"]) accessor grid: readonly number[] | undefined;
  /** The widths of the columns before a revision. */
  @field @hasType(["number"]) accessor orignialGrid: readonly number[] | undefined;

  override get table(): this {
    return this;
  }

  /** The cells by row and column, with merged areas. */
  get meta(): TableNodeMeta {
    this.#cellChanges.reportObserved();
    if (this.#meta && this.changedAt <= this.#metaCheckedAt) return this.#meta;
    return untracked(() => {
      if (!this.#meta || this.#meta.hasShiftedRows(this.#metaCheckedAt)) this.#meta = TableNodeMeta.of(this);
      this.#metaCheckedAt = takeTimestamp();
      return this.#meta;
    });
  }

  /** Must be called after rows or cells were added or removed, or after merged cells have changed. */
  cellsChanged(): void {
    if (!this.#meta) return;
    this.#meta = undefined;
    this.#cellChanges.reportChanged();
  }

  /** The data for displaying the table in the current mode for revisions. */
  get display(): TableDisplay {
    if (isTracking() && this.hasRoot) this.root.observeChanges?.();
    if (this.#display && isUnchangedSince(this.#display.madeAt)) return this.#display;
    return (this.#display = new TableDisplay(this));
  }

  get effectiveMatrix(): readonly (readonly EffectiveCellMeta[])[] {
    return this.display.meta.matrix;
  }
  get effectiveColsCount(): number {
    return this.display.meta.colsCount;
  }
  /** Returns the widths of the displayed columns. */
  getGrid(): readonly number[] | undefined {
    return this.display.grid;
  }

  /** The revisions of the table, its rows and its cells, or `undefined` while revisions aren't displayed. */
  get shownTableRevisions(): ReadonlySet<RevisionNode> | undefined {
    return this.#shownRevisions?.getAll(this);
  }
  get hasVisibleTableRevisions(): boolean {
    return this.shownTableRevisions !== undefined;
  }
  /** The displayed property changes of the table and its cells. */
  get shownTableScopedRevisions(): ReadonlySet<RevisionNode> | undefined {
    return this.#shownRevisions?.getProps(this);
  }
  get hasChangedCellsStyles(): boolean {
    return this.shownTableScopedRevisions !== undefined;
  }
  get #shownRevisions(): TableRevisions | undefined {
    return this.hasRoot ? this.root.revisions?.forDisplay(this.root.revisions.tableRevisions) : undefined;
  }

  /** The distance by which the table is indented from the surrounding text. */
  get indent(): number {
    return this.styles.getTableStyle("tblInd.value") ?? 0;
  }
  get width(): number | undefined {
    return this.styles.getTableStyle("tblW.value");
  }
  /** The position of a floating table. */
  get position(): TablePosition | undefined {
    return this.styles.getTableStyle("unsupported.tblpPr");
  }
  get rowBandSize(): number {
    return this.styles.getTableStyle("tblStyleRowBandSize") ?? 1;
  }
  get colBandSize(): number {
    return this.styles.getTableStyle("tblStyleColBandSize") ?? 1;
  }
}
