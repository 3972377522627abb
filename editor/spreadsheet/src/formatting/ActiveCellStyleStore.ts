/*
 * Works out the formatting that the toolbar shows. `format` reads the active cell from the model,
 * and `font` takes the selected text while `textFontStore` is active, or else the font of
 * `format`. Both sources are brought into the one shape of `ShownFont`, so the controls needn't
 * know which is in use.
 */
import { type CellFormat, cellFormatAt, hexOfColor } from "@zorvy/sheet-operations";
import { computed, service } from "@zorvy/signals";
import { textFontStore } from "../cellEditor/TextFontStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";

/** The font properties that the toolbar shows. Those that differ within the selected text are `undefined`. */
export interface ShownFont {
  readonly bold: boolean;
  readonly italic: boolean;
  readonly strike: boolean;
  readonly isUnderlined: boolean;
  readonly family: string | undefined;
  readonly size: number | undefined;
  readonly color: string | undefined;
}

/** The formatting of the active cell, or of the selected text in it, for the toolbar. */
export class ActiveCellStyleStore {
  @computed.struct get format(): CellFormat | undefined {
    if (!sheetsStore.worksheet) return undefined;
    const [row, column] = selectionStore.activeCell;
    return cellFormatAt(commandManager.model, [sheetsStore.activeSheetIndex, row, column]);
  }

  @computed.struct get font(): ShownFont {
    if (textFontStore.isActive) {
      const { bold, italic, strikethrough: strike, underline = "none", ...font } = textFontStore.shown;
      // Replaces `null` with `undefined`, which is how `ShownFont` marks a property without a
      // single value.
      const [family, size, color] = [font.fontFamily, font.fontSize, font.color].map((value) => value ?? undefined);
      // The default above covers only `undefined`, so `null` is tested here and counts as not
      // underlined.
      const isUnderlined = underline !== null && underline !== "none";
      return { bold, italic, strike, isUnderlined, family, size, color } as ShownFont;
    }
    // Without a worksheet or a font, the empty object yields plain text with no family, size or
    // colour.
    const { b: bold = false, i: italic = false, strike = false, u = "none", name, sz, color } = this.format?.font ?? {};
    const hex = hexOfColor(commandManager.model, color);
    // The `&&` passes a missing colour on instead of making the text "#undefined".
    return { bold, italic, strike, isUnderlined: u !== "none", family: name, size: sz, color: hex && `#${hex}` };
  }
}

export const activeCellStyleStore = service(ActiveCellStyleStore);
