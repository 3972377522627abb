import type { Picture, Point } from "@zorvy/graphics";
import type { Range } from "@zorvy/ranges";
import type { CellCondition, LinkFinder } from "@zorvy/sheet-operations";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { SheetGeometry } from "../geometry/SheetGeometry.ts";

/**
 * A part of a sheet to paint, on a screen or on paper. The unit of the context is a pixel at zoom 1, and its origin is
 * a point of the sheet: column 3 begins at `geometry.cs.at(3) - origin.x`. Canvases lose precision with large
 * coordinates, which this avoids.
 */
export interface SheetView {
  readonly model: SpreadsheetModel;
  /** The same workbook with a drop-down list that isn't saved yet, if it is to be shown. */
  readonly modelWithDraft?: SpreadsheetModel | undefined;
  readonly sheet: number;
  readonly geometry: SheetGeometry;
  /** The point of the sheet at the corner of the context, aligned to pixels of the device. */
  readonly origin: Point;
  /** The visible cells. Text that overflows from other cells is painted, too. */
  readonly range: Range;
  readonly showsGridLines: boolean;
  /** On paper, borders and columns just outside the range aren't considered. */
  readonly isPaper?: boolean;
  /** The cell with an open editor. Its text isn't painted, not even where it would overflow. */
  readonly editedCell?: readonly [row: number, col: number] | undefined;
  /** Returns the results of conditional formats for a cell. `undefined` for a sheet without any. */
  readonly conditionAt?: (row: number, col: number) => CellCondition | undefined;
  /** Returns the targets of formulas that create links. Only needed on paper. */
  readonly findLink?: LinkFinder;
  /** Returns the picture that a cell shows in place of text, or `undefined` until it is loaded. */
  readonly pictureOf?: (name: string) => Picture | undefined;
}
