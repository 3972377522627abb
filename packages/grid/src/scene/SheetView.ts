import type { Picture, Point } from "@zorvy/graphics";
import type { Range } from "@zorvy/ranges";
import type { CellCondition, LinkFinder } from "@zorvy/sheet-operations";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { SheetGeometry } from "../geometry/SheetGeometry.ts";

/**
 * A part of a sheet as painters get it, be it for the screen or for paper. The context's lengths are pixels at zoom 1,
 * and its corner is a place of the sheet: column 3 begins at `geometry.cs.at(3) - origin.x`. Only numbers that are made
 * small so are exact on a canvas.
 */
export interface SheetView {
  readonly model: SpreadsheetModel;
  /** The same workbook with a list of values that isn't saved yet, if one is to be seen. */
  readonly modelWithDraft?: SpreadsheetModel | undefined;
  readonly sheet: number;
  readonly geometry: SheetGeometry;
  /** The place of the sheet in the corner of the context. It lies between two pixels of the device. */
  readonly origin: Point;
  /** The cells that are seen. What others reach into them is seen too. */
  readonly range: Range;
  readonly showsGridLines: boolean;
  /** On paper, nothing is seen of the cells beside the range. */
  readonly isPaper?: boolean;
  /**
   * A field lies over this cell with the text that it is to have, so nothing is seen of the old one, not even beside
   * it.
   */
  readonly editedCell?: readonly [row: number, col: number] | undefined;
  /** What conditional formats make of a cell. Missing for a sheet without any. */
  readonly conditionAt?: (row: number, col: number) => CellCondition | undefined;
  /** Works out where formulas lead that make links. Only paper needs it. */
  readonly findLink?: LinkFinder;
  /** The picture that a cell shows in place of a text, by its name there. Nothing until it has come. */
  readonly pictureOf?: (name: string) => Picture | undefined;
}
