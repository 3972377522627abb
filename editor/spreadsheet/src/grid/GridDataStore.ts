import { fontRegistry, textMeasurer } from "@zorvy/graphics";
import { columnOffsets, type FontUnits, fontUnitsOf, HEADER_HEIGHT, rowOffsets, type SheetGeometry } from "@zorvy/grid";
import { MAX_COLUMNS, MAX_ROWS, type Span } from "@zorvy/ranges";
import { defaultCellFont, rowsHiddenByFilter } from "@zorvy/sheet-operations";
import { AtomMap, action, computed, Initable, observable, service } from "@zorvy/signals";
import { CellStore } from "@zorvy/workbook";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { fittedRowsStore } from "./FittedRowsStore.ts";
import { savedTopLeftCell } from "./fileView.ts";

/** The width of a digit in the headers, in pixels. */
const DIGIT_WIDTH = 7.5;
const HEADER_MARGIN = 14;
const MIN_ROW_NUMBER_LENGTH = 3;
/** The number of empty rows and columns after the last cell that can initially be scrolled to. */
const MORE_ROWS = 100;
const MORE_COLUMNS = 20;

/** The number of rows and columns within the range of the scroll bars. */
interface GridLimits {
  readonly maxRows: number;
  readonly maxColumns: number;
}

/** The positions and sizes of rows and columns on the active sheet, and its scrollable area. */
export class GridDataStore extends Initable {
  readonly headerHeight = HEADER_HEIGHT;
  /** The largest limits so far, by the ids of the sheets. */
  readonly #reached = new AtomMap<number, GridLimits>();
  /** Incremented when the widths of a font change, which may be the default font. */
  @observable.ref accessor #fontGeneration = 0;

  override init(): void {
    super.init();
    textMeasurer.familyChanged(() => this.#fontGeneration++);
  }

  get maxRows(): number {
    return this.#limits.maxRows;
  }
  get maxColumns(): number {
    return this.#limits.maxColumns;
  }

  /** The width of the row headers. */
  @computed get zeroColumnWidth(): number {
    return Math.ceil(Math.max(`${this.maxRows}`.length, MIN_ROW_NUMBER_LENGTH) * DIGIT_WIDTH) + HEADER_MARGIN;
  }

  @computed get geometry(): SheetGeometry {
    return { cs: this.cs, rs: this.rs };
  }

  @computed get cs() {
    return columnOffsets({ cols: this.#cols, sheetFormatPr: this.#sheetFormat }, this.#units, this.zeroColumnWidth);
  }

  @computed get rs() {
    const cells = CellStore.fromParts({ columns: [], rows: this.#rowRecords });
    return rowOffsets(cells, this.#sheetFormat, this.#units, fittedRowsStore.heights);
  }

  /** The spans of filtered-out rows. */
  @computed get filteredRows(): readonly Span[] {
    const { worksheet } = sheetsStore;
    return worksheet ? rowsHiddenByFilter(worksheet, [0, MAX_ROWS - 1]) : [];
  }

  /** Converts pixels at zoom 1 to the unit of column widths in files. */
  toColumnWidth(pixels: number): number {
    return Math.trunc((pixels / this.#units.digitWidth) * 256) / 256;
  }

  /** Extends the range of the scroll bars to these rows and columns. The file doesn't change. */
  @action growGridLimits(maxRows: number, maxColumns: number): void {
    const limits = this.#limits;
    if (maxRows <= limits.maxRows && maxColumns <= limits.maxColumns) return;
    this.#reached.set(sheetsStore.activeSheetId, {
      maxRows: Math.max(maxRows, limits.maxRows),
      maxColumns: Math.max(maxColumns, limits.maxColumns),
    });
  }

  /** Must be awaited before the first sheet is shown, because column widths depend on the default font. */
  async loadFont(): Promise<void> {
    await fontRegistry.loadFonts([{ fontFamily: this.#font.name ?? "", fontStyle: "normal", fontWeight: "normal" }]);
  }

  @computed.struct get #limits(): GridLimits {
    const { worksheet } = sheetsStore;
    const used = worksheet?.sheetData.usedArea ?? [0, 0, 0, 0];
    const first = savedTopLeftCell(worksheet);
    const { maxRows = 0, maxColumns = 0 } = this.#reached.get(sheetsStore.activeSheetId) ?? {};
    return {
      maxRows: Math.min(Math.max(used[2] + 1 + MORE_ROWS, first[0] + MORE_ROWS, maxRows), MAX_ROWS),
      maxColumns: Math.min(Math.max(used[3] + 1 + MORE_COLUMNS, first[1] + MORE_COLUMNS, maxColumns), MAX_COLUMNS),
    };
  }

  // Separate getters, because each value stays the same when an edit of cells replaces the worksheet.

  @computed get #cols() {
    return sheetsStore.worksheet?.cols ?? { col: [] };
  }
  @computed get #sheetFormat() {
    return sheetsStore.worksheet?.sheetFormatPr;
  }
  @computed get #rowRecords() {
    return sheetsStore.worksheet && CellStore.partsOf(sheetsStore.worksheet.sheetData).rows;
  }
  @computed.struct get #font() {
    return defaultCellFont(commandManager.model.styleSheet);
  }
  @computed.struct get #units(): FontUnits {
    void this.#fontGeneration;
    return fontUnitsOf(this.#font);
  }
}

export const gridDataStore = service(GridDataStore);
