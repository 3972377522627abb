import { fontRegistry, textMeasurer } from "@zorvy/graphics";
import { columnOffsets, type FontUnits, fontUnitsOf, HEADER_HEIGHT, rowOffsets, type SheetGeometry } from "@zorvy/grid";
import { defaultCellFont } from "@zorvy/sheet-operations";
import { computed, Initable, observable, service } from "@zorvy/signals";
import { CellStore, type WorksheetNode } from "@zorvy/workbook";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

/** In the headers. */
const DIGIT_WIDTH = 7;
const HEADER_MARGIN = 13;
const SHORTEST_ROW_NUMBER = 3;

/** Where everything lies on the active sheet. */
export class GridDataStore extends Initable {
  /** Another number when the default font has other widths than before. */
  @observable.ref accessor #fontGeneration = 0;

  override init(): void {
    super.init();
    textMeasurer.familyChanged((family) => {
      if (family === this.#font.name) this.#fontGeneration++;
    });
  }

  /** Nothing where the workbook has no sheet with cells. */
  @computed get worksheet(): WorksheetNode | undefined {
    return commandManager.model.worksheet[sheetsStore.activeSheetIndex];
  }

  readonly headerHeight = HEADER_HEIGHT;

  /** The width of the band with the numbers of the rows. */
  @computed get zeroColumnWidth(): number {
    return SHORTEST_ROW_NUMBER * DIGIT_WIDTH + HEADER_MARGIN;
  }

  @computed get geometry(): SheetGeometry {
    return { cs: this.#cs, rs: this.#rs };
  }

  /** Await it before the first sheet is shown: all columns would jump when the font comes. */
  async loadFont(): Promise<void> {
    await fontRegistry.loadFonts([{ fontFamily: this.#font.name ?? "", fontStyle: "normal", fontWeight: "normal" }]);
  }

  // Each of these stays the same while edits of cells make other worksheets.

  @computed get #cols() {
    return this.worksheet?.cols ?? { col: [] };
  }
  @computed get #sheetFormat() {
    return this.worksheet?.sheetFormatPr;
  }
  @computed get #rowRecords() {
    return this.worksheet && CellStore.partsOf(this.worksheet.sheetData).rows;
  }
  @computed.struct get #font() {
    return defaultCellFont(commandManager.model.styleSheet);
  }

  @computed.struct get #units(): FontUnits {
    void this.#fontGeneration;
    return fontUnitsOf(this.#font);
  }

  @computed get #cs() {
    return columnOffsets({ cols: this.#cols, sheetFormatPr: this.#sheetFormat }, this.#units, this.zeroColumnWidth);
  }

  @computed get #rs() {
    const cells = CellStore.fromParts({ columns: [], rows: this.#rowRecords });
    return rowOffsets(cells, this.#sheetFormat, this.#units);
  }
}

export const gridDataStore = service(GridDataStore);
