import { textMeasurer } from "@zorvy/graphics";
import { getLocale } from "@zorvy/i18n";
import { cellFormatOf, type FormatChange } from "@zorvy/sheet-operations";
import { memoizeByObject, type SpreadsheetModel } from "@zorvy/workbook";
import { type CellText, type CellValue, layOutValue } from "./CellText.ts";
import { type ColorSource, type ResolvedCellFormat, resolveCellFormat } from "./ResolvedCellFormat.ts";

/** Maximum number of cached values with their layout, enough for about ten screens of different cells. */
const MAX_TEXTS = 20_000;
const NO_CHANGES: readonly FormatChange[] = [];

/**
 * Resolves the cell formats of a workbook and lays out values in them. Both are cached by format and value, not by
 * cell, so that edits don't invalidate them and equal cells share them.
 */
export class CellFormatResolver {
  readonly #formats = new Map<readonly FormatChange[], (ResolvedCellFormat | undefined)[]>();
  readonly #texts = new Map<ResolvedCellFormat, Map<CellValue, CellText>>();
  #textCount = 0;
  #generation = textMeasurer.generation;

  constructor(
    readonly source: ColorSource,
    private readonly options: { readonly locale: string; readonly date1904: boolean },
  ) {}

  static of({ styleSheet, theme, workbook }: SpreadsheetModel): CellFormatResolver {
    const date1904 = workbook.workbookPr?.date1904 ?? false;
    const known = resolversOf(styleSheet)(theme);
    const key = `${getLocale()} ${date1904}`;
    let resolver = known.get(key);
    if (!resolver)
      known.set(key, (resolver = new CellFormatResolver({ styleSheet, theme }, { locale: getLocale(), date1904 })));
    resolver.#forgetOldFonts();
    return resolver;
  }

  /**
   * Returns the resolved format of a style. If several of the conditional formats in `changes` set a property, the
   * first one applies.
   */
  resolve(style: number, changes = NO_CHANGES): ResolvedCellFormat {
    let resolver = this.#formats.get(changes);
    if (!resolver) this.#formats.set(changes, (resolver = []));
    return (resolver[style] ??= resolveCellFormat(
      this.source,
      cellFormatOf(this.source.styleSheet, style),
      changes,
      this.options,
    ));
  }

  /** Returns the text of a value in a cell that is wide enough. */
  textOf(format: ResolvedCellFormat, value: CellValue): CellText {
    let texts = this.#texts.get(format);
    let text = texts?.get(value);
    if (text) return text;
    if (this.#textCount++ >= MAX_TEXTS) {
      this.#texts.clear();
      this.#textCount = 1;
      texts = undefined;
    }
    if (!texts) this.#texts.set(format, (texts = new Map()));
    text = layOutValue(this.source, format, value, this.options.locale);
    texts.set(value, text);
    return text;
  }

  /** A font that was loaded since then has other widths than its fallback. */
  #forgetOldFonts(): void {
    if (this.#generation === textMeasurer.generation) return;
    this.#generation = textMeasurer.generation;
    this.#formats.clear();
    this.#texts.clear();
    this.#textCount = 0;
  }
}

const resolversOf = memoizeByObject((_: SpreadsheetModel["styleSheet"]) =>
  memoizeByObject((_: SpreadsheetModel["theme"]) => new Map<string, CellFormatResolver>()),
);
