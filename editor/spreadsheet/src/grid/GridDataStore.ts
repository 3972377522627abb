import { fontRegistry, textMeasurer } from "@zorvy/graphics";
import { columnOffsets, type FontUnits, fontUnitsOf, HEADER_HEIGHT, rowOffsets, type SheetGeometry } from "@zorvy/grid";
import { MAX_COLUMNS, MAX_ROWS, type Span } from "@zorvy/ranges";
import { defaultCellFont, rowsHiddenByFilter } from "@zorvy/sheet-operations";
import { AtomMap, action, computed, Initable, observable, service } from "@zorvy/signals";
import { CellStore } from "@zorvy/workbook";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { fittedRowsStore } from "./FittedRowsStore.ts";
import { topLeftOfFile } from "./fileView.ts";

/** The width of a digit in the headers, in pixels. */
const DIGIT_WIDTH = 7.5;
const HEADER_MARGIN = 14;
const SHORTEST_ROW_NUMBER = 3;
/** How many empty rows and columns can be scrolled to behind the last cell at first. */
const MORE_ROWS = 100;
const MORE_COLUMNS = 20;

/** How many rows and columns the scroll bars reach. */
interface GridLimits {
  readonly maxRows: number;
  readonly maxColumns: number;
}

/** Where everything lies on the active sheet, and how far it can be scrolled. */
export class GridDataStore extends Initable {
  readonly headerHeight = HEADER_HEIGHT;
  /** How far the user has gone, by the ids of the sheets. */
  readonly #reached = new AtomMap<number, GridLimits>();
  /** Another number whenever a font has other widths than before, which may be the default one. */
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

  /** The width of the band with the numbers of the rows. */
  @computed get zeroColumnWidth(): number {
    return Math.ceil(Math.max(`${this.maxRows}`.length, SHORTEST_ROW_NUMBER) * DIGIT_WIDTH) + HEADER_MARGIN;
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

  /** The rows that filters hide, in runs. */
  @computed get filteredRows(): readonly Span[] {
    const { worksheet } = sheetsStore;
    return worksheet ? rowsHiddenByFilter(worksheet, [0, MAX_ROWS - 1]) : [];
  }

  /** The width of a column as files have it, from pixels at zoom 1. */
  toColumnWidth(pixels: number): number {
    return Math.trunc((pixels / this.#units.digitWidth) * 256) / 256;
  }

  /** Lets the scroll bars reach these rows and columns from now on. The file doesn't change. */
  @action growGridLimits(maxRows: number, maxColumns: number): void {
    const limits = this.#limits;
    if (maxRows <= limits.maxRows && maxColumns <= limits.maxColumns) return;
    this.#reached.set(sheetsStore.activeSheetId, {
      maxRows: Math.max(maxRows, limits.maxRows),
      maxColumns: Math.max(maxColumns, limits.maxColumns),
    });
  }

  /** Await it before the first sheet is shown: all columns would jump when the font comes. */
  async loadFont(): Promise<void> {
    await fontRegistry.loadFonts([{ fontFamily: this.#font.name ?? "", fontStyle: "normal", fontWeight: "normal" }]);
  }

  @computed.struct get #limits(): GridLimits {
    const { worksheet } = sheetsStore;
    const used = worksheet?.sheetData.usedArea ?? [0, 0, 0, 0];
    const first = topLeftOfFile(worksheet);
    const { maxRows = 0, maxColumns = 0 } = this.#reached.get(sheetsStore.activeSheetId) ?? {};
    return {
      maxRows: Math.min(Math.max(used[2] + 1 + MORE_ROWS, first[0] + MORE_ROWS, maxRows), MAX_ROWS),
      maxColumns: Math.min(Math.max(used[3] + 1 + MORE_COLUMNS, first[1] + MORE_COLUMNS, maxColumns), MAX_COLUMNS),
    };
  }

  // Each of these stays the same while edits of cells make other worksheets.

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
