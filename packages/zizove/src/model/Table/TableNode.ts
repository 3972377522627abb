import { LazyAtom, untracked } from "@zorvy/signals";
import { displayedTree } from "../../common/displayedTree.ts";
import { field, nodeField } from "../../common/fields.ts";
import { TableIdentity } from "../../common/identities.ts";
import { findNodeType } from "../../common/nodeTypes.ts";
import type { TableTreeStyle } from "../styles/TableTreeStyle.ts";
import type { EffectiveCellMeta } from "./EffectiveCellMeta.ts";
import { TableContainer } from "./TableContainer.ts";
import { TableDisplay } from "./TableDisplay.ts";
import { TableNodeMeta } from "./TableNodeMeta.ts";

/** A table. Its children are its rows, and every row has one cell for each column that it covers. */
@TableIdentity.identifyAndRegister
export class TableNode extends TableContainer {
  readonly #cellChanges = new LazyAtom("TableNode.meta");
  #meta: TableNodeMeta | undefined;
  #display: TableDisplay | undefined;

  /** The table's own properties, and the lookup of those that it inherits. */
  @nodeField(() => findNodeType("TableTreeStyle"), { keepsNode: true, madeOnUse: true })
  accessor styles!: TableTreeStyle;
  /** The widths of the columns in pixels. */
  @field accessor grid: readonly number[] | undefined;
  /** The widths before a tracked change of them. */
  @field accessor orignialGrid: readonly number[] | undefined;

  override get table(): this {
    return this;
  }

  /** The cells by row and column, and how they are merged. */
  get meta(): TableNodeMeta {
    this.#cellChanges.reportObserved();
    return (this.#meta ??= untracked(() => TableNodeMeta.of(this)));
  }

  /** Says that rows or cells came or went, or were merged in another way. */
  cellsChanged(): void {
    if (!this.#meta) return;
    this.#meta = undefined;
    this.#cellChanges.reportChanged();
  }

  /** How the table looks now, with tracked changes shown or hidden. */
  get display(): TableDisplay {
    const root = this.hasRoot ? this.root : undefined;
    root?.observeChanges?.();
    const tree = displayedTree();
    const known = this.#display;
    const changedAt = Math.max((root ?? this).changedAt, root?.revisions?.displayChangedAt ?? 0);
    if (known && changedAt <= known.madeAt && known.tree === tree) return known;
    return (this.#display = new TableDisplay(this, tree));
  }

  get effectiveMatrix(): readonly (readonly EffectiveCellMeta[])[] {
    return this.display.meta.matrix;
  }
  get effectiveColsCount(): number {
    return this.display.meta.colsCount;
  }
  /** The widths of the columns that the reader sees. */
  getGrid(): readonly number[] | undefined {
    return this.display.grid;
  }

  /** How far the table begins to the right of the text around it. */
  get indent(): number {
    return this.styles.getTableStyle("tblInd.value") ?? 0;
  }
  get width(): number | undefined {
    return this.styles.getTableStyle("tblW.value");
  }
  get rowBandSize(): number {
    return this.styles.getTableStyle("tblStyleRowBandSize") ?? 1;
  }
  get colBandSize(): number {
    return this.styles.getTableStyle("tblStyleColBandSize") ?? 1;
  }
}
