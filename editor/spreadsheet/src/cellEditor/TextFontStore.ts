import { documentFocus } from "@zorvy/editor-shared";
import { CellFormatResolver, type CommonStyles, FormattedText, type SegmentFont, toFormattedText } from "@zorvy/grid";
import { cellFormatAt } from "@zorvy/sheet-operations";
import { action, computed, event, observable, service } from "@zorvy/signals";
import type { RichTextNode } from "@zorvy/workbook";
import { commandManager } from "../editing/CommandManager.ts";
import { formulaBarStore } from "./FormulaBarStore.ts";
import type { TextSelection } from "./TextInputHistory.ts";
import { getSelectionOffsets } from "./textOffsets.ts";

/** A font that was chosen at the caret for the next typed text. */
interface NextFont {
  readonly font: SegmentFont;
  readonly text: FormattedText;
  readonly caret: number;
}

/** The fonts within the edited text of a cell. */
export class TextFontStore {
  /** Fires when the pointer is released after a press in the text, which may have selected some of it. */
  readonly onPointerSelection = event();
  @observable.ref accessor #next: NextFont | undefined;

  /** Whether text is edited that can have its own fonts. Formulas can't. */
  get isActive(): boolean {
    return formulaBarStore.isEditing && !formulaBarStore.isFormula;
  }

  /** The font of the next typed text. Reset when the caret moves or the text changes. */
  get next(): SegmentFont | undefined {
    const { formattedText, selection } = formulaBarStore;
    const { font, text, caret } = this.#next ?? {};
    return text === formattedText && caret === selection.start && caret === selection.end ? font : undefined;
  }

  /** The font properties that the selected characters have in common, or those of the next typed character. */
  @computed get shown(): CommonStyles {
    const { formattedText, selection } = formulaBarStore;
    const cellFont = this.#cellFont;
    const outer = { outerFontFamily: cellFont.fontFamily ?? "", outerFontSize: cellFont.fontSize ?? 0 };
    const lone = this.next ?? (formattedText.plainText ? undefined : cellFont);
    if (lone) return new FormattedText([{ ...lone, text: " " }]).getStylesInRange(0, 1, outer);
    const text = new FormattedText(formattedText.segments.map((segment) => ({ ...cellFont, ...segment })));
    return text.getStylesInRange(selection.start, selection.end, outer);
  }

  /** The font properties that are the same in all selected characters. */
  get selected(): SegmentFont {
    return Object.fromEntries(Object.entries(this.shown).filter(([, value]) => value !== null && value !== undefined));
  }

  /** The selected characters with their resolved fonts. */
  get selectedText(): FormattedText {
    const { start, end } = this.readSelection();
    const { segments } = formulaBarStore.formattedText.slice(start, end);
    return new FormattedText(segments.map((segment) => ({ ...this.#cellFont, ...segment })));
  }

  /** Changes the font of the selected characters, or of the next typed text. */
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

  /** Updates the selection from the browser, whose event for a new selection fires only after the next key event. */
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
