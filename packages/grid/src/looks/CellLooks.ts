import { textMeasurer } from "@zorvy/graphics";
import { getLocale } from "@zorvy/i18n";
import { cellFormatOf, type FormatChange } from "@zorvy/sheet-operations";
import { memoizeByObject, type SpreadsheetModel } from "@zorvy/workbook";
import { buildCellLook, type CellLook, type ColorSource } from "./CellLook.ts";
import { type CellText, type CellValue, layOutValue } from "./CellText.ts";

/** Maximum number of cached texts, enough for about ten screens of different cells. */
const MOST_TEXTS = 20_000;
const NO_CHANGES: readonly FormatChange[] = [];

/**
 * Resolves the cell formats of a workbook and lays out values in them. Both are cached by format and value, not by
 * cell, so that edits don't invalidate them and equal cells share them.
 */
export class CellLooks {
  readonly #looks = new Map<readonly FormatChange[], (CellLook | undefined)[]>();
  readonly #texts = new Map<CellLook, Map<CellValue, CellText>>();
  #textCount = 0;
  #generation = textMeasurer.generation;

  constructor(
    readonly source: ColorSource,
    private readonly options: { readonly locale: string; readonly date1904: boolean },
  ) {}

  static of({ styleSheet, theme, workbook }: SpreadsheetModel): CellLooks {
    const date1904 = workbook.workbookPr?.date1904 ?? false;
    const known = looksOf(styleSheet)(theme);
    const key = `${getLocale()} ${date1904}`;
    let looks = known.get(key);
    if (!looks) known.set(key, (looks = new CellLooks({ styleSheet, theme }, { locale: getLocale(), date1904 })));
    looks.#forgetOldFonts();
    return looks;
  }

  /**
   * Returns the resolved format of a style. If several of the conditional formats in `changes` set a property, the
   * first one applies.
   */
  get(style: number, changes = NO_CHANGES): CellLook {
    let looks = this.#looks.get(changes);
    if (!looks) this.#looks.set(changes, (looks = []));
    return (looks[style] ??= buildCellLook(
      this.source,
      cellFormatOf(this.source.styleSheet, style),
      changes,
      this.options,
    ));
  }

  /** Returns the text of a value in a cell that is wide enough. */
  textOf(look: CellLook, value: CellValue): CellText {
    let texts = this.#texts.get(look);
    let text = texts?.get(value);
    if (text) return text;
    if (this.#textCount++ >= MOST_TEXTS) {
      this.#texts.clear();
      this.#textCount = 1;
      texts = undefined;
    }
    if (!texts) this.#texts.set(look, (texts = new Map()));
    text = layOutValue(this.source, look, value, this.options.locale);
    texts.set(value, text);
    return text;
  }

  /** A font that was loaded since then has other widths than its fallback. */
  #forgetOldFonts(): void {
    if (this.#generation === textMeasurer.generation) return;
    this.#generation = textMeasurer.generation;
    this.#looks.clear();
    this.#texts.clear();
    this.#textCount = 0;
  }
}

const looksOf = memoizeByObject((_: SpreadsheetModel["styleSheet"]) =>
  memoizeByObject((_: SpreadsheetModel["theme"]) => new Map<string, CellLooks>()),
);
