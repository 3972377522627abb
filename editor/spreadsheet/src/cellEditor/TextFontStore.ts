import { documentFocus } from "@zorvy/editor-shared";
import { CellFormatResolver, type CommonStyles, FormattedText, type SegmentFont, toFormattedText } from "@zorvy/grid";
import { cellFormatAt } from "@zorvy/sheet-operations";
import { action, computed, event, observable, service } from "@zorvy/signals";
import type { RichTextNode } from "@zorvy/workbook";
import { commandManager } from "../editing/CommandManager.ts";
import { formulaBarStore } from "./FormulaBarStore.ts";
import type { TextSelection } from "./TextInputHistory.ts";
import { getSelectionOffsets } from "./textOffsets.ts";

/** A font that was chosen at a caret. */
interface NextFont {
  readonly font: SegmentFont;
  readonly text: FormattedText;
  readonly caret: number;
}

/** The fonts in the text that is typed into a cell. */
export class TextFontStore {
  /** The pointer has been released after a press in the text, and may have selected some of it. */
  readonly onPointerSelection = event();
  @observable.ref accessor #next: NextFont | undefined;

  /** A text is typed, and no formula: that one looks as its cell does. */
  get isActive(): boolean {
    return formulaBarStore.isEditing && !formulaBarStore.isFormula;
  }

  /** What is typed next gets it. It is forgotten once the caret moves or the text changes. */
  get next(): SegmentFont | undefined {
    const { formattedText, selection } = formulaBarStore;
    const { font, text, caret } = this.#next ?? {};
    return text === formattedText && caret === selection.start && caret === selection.end ? font : undefined;
  }

  /** What the selected characters have in common, or else how the next one will look. */
  @computed get shown(): CommonStyles {
    const { formattedText, selection } = formulaBarStore;
    const cellFont = this.#cellFont;
    const outer = { outerFontFamily: cellFont.fontFamily ?? "", outerFontSize: cellFont.fontSize ?? 0 };
    const lone = this.next ?? (formattedText.plainText ? undefined : cellFont);
    if (lone) return new FormattedText([{ ...lone, text: " " }]).getStylesInRange(0, 1, outer);
    const text = new FormattedText(formattedText.segments.map((segment) => ({ ...cellFont, ...segment })));
    return text.getStylesInRange(selection.start, selection.end, outer);
  }

  /** All that is the same in the selected characters. */
  get selected(): SegmentFont {
    return Object.fromEntries(Object.entries(this.shown).filter(([, value]) => value !== null && value !== undefined));
  }

  /** The selected characters with the fonts in which they show. */
  get selectedText(): FormattedText {
    const { start, end } = this.readSelection();
    const { segments } = formulaBarStore.formattedText.slice(start, end);
    return new FormattedText(segments.map((segment) => ({ ...this.#cellFont, ...segment })));
  }

  /** Changes the font of the selected characters, or of those that are typed next. */
  @action format(change: SegmentFont): void {
    const selection = this.readSelection();
    const { formattedText: text } = formulaBarStore;
    const { start, end } = selection;
    if (start < end) {
      formulaBarStore.setText(text.format(start, end, change, this.#cellFont), selection);
      return;
    }
    const { text: _, ...before } = text.slice(Math.max(start - 1, 0), Math.max(start, 1)).segments[0] ?? { text: "" };
    const font = { ...this.#cellFont, ...before, ...this.next, ...change };
    this.#next = { font, text, caret: start };
  }

  /** The browser tells of a new selection only after the key that follows it. */
  readSelection(): TextSelection {
    const selection = documentFocus.input && getSelectionOffsets(documentFocus.input);
    if (selection) formulaBarStore.setSelection(selection);
    return formulaBarStore.selection;
  }

  @computed get #cellFont(): SegmentFont {
    const { model } = commandManager;
    const { name, ...font } = cellFormatAt(model, formulaBarStore.currentCell).font;
    const run = { rPr: { ...font, rFont: name }, t: { v_: " " } };
    const [{ text: _, ...shown }] = toFormattedText(CellFormatResolver.of(model).source, {
      r: [run],
    } as unknown as RichTextNode).segments as [SegmentFont & { text: string }];
    return shown;
  }
}

export const textFontStore = service(TextFontStore);
