import { documentFocus } from "@zorvy/editor-shared";
import { CellFormatResolver, getRangeRect } from "@zorvy/grid";
import { toA1Text } from "@zorvy/ranges";
import { styleAt } from "@zorvy/sheet-operations";
import { autorun, Initable } from "@zorvy/signals";
import { commandManager } from "../editing/CommandManager.ts";
import { sheetContext } from "../editing/PageSheetContext.ts";
import { gridDataStore } from "../grid/GridDataStore.ts";
import { panesStore } from "../grid/PanesStore.ts";
import { scrollStore } from "../grid/ScrollStore.ts";
import { selectionStore } from "../selection/SelectionStore.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { editorBoxStyle } from "./editorBoxStyle.ts";
import { formulaBarStore } from "./FormulaBarStore.ts";
import { RichTextInput } from "./RichTextInput.ts";
import "./CellTextComponent.css";

/**
 * The input over the active cell. It has the focus as long as the user works on the sheet, and is invisible until an
 * edit begins. So it receives the first key as well, even a dead key or one of an input method.
 */
export class CellTextComponent extends Initable {
  readonly #input: RichTextInput;
  readonly #box = document.createElement("div");

  /**
   * `isOnCells` is false while a drawing is selected: the active cell may not be visible then, so keys don't begin an
   * edit.
   */
  constructor(
    private readonly sheet: HTMLElement,
    isOnCells: () => boolean,
  ) {
    super();
    this.#input = new RichTextInput("textComponent", isOnCells);
  }

  override init(): void {
    super.init();
    const { element } = this.#input;
    this.#box.className = "zrv-cell-editor";
    this.#box.append(element);
    this.sheet.append(this.#box);
    this.#input.runInit();
    documentFocus.input = element;
    this.onDestroy(() => {
      documentFocus.input = undefined;
      this.#input.destroy();
      this.#box.remove();
    });
    this.onDestroy(autorun(() => this.#place()));
    this.onDestroy(autorun(() => this.#describe()));
    this.onDestroy(autorun(() => this.#keepFocus()));
    const ended = new AbortController();
    this.#box.addEventListener("wheel", (event) => this.#keepWheel(event), { signal: ended.signal });
    // After a click on a toolbar no element has the focus, but the next key is meant for the sheet.
    const options = { capture: true, signal: ended.signal };
    window.addEventListener("keydown", () => documentFocus.hasFocus && documentFocus.focus(), options);
    this.onDestroy(() => ended.abort());
  }

  /** Returns the focus to the sheet when an edit in the formula bar ends. */
  #keepFocus(): void {
    documentFocus.isEditingText = formulaBarStore.isEditing;
    const { element } = this.#input;
    const hadFocus = documentFocus.hasFocus;
    if (formulaBarStore.editMode === "formulaBar" || documentFocus.input === element) return;
    documentFocus.input = element;
    if (hadFocus) element.focus({ preventScroll: true });
  }

  /** Screen readers announce a changed label, so the label of the empty input contains the active cell and its text. */
  #describe(): void {
    if (!sheetsStore.worksheet || formulaBarStore.isEditing) return;
    const { activeCell, isOneCellSelected, selection } = selectionStore;
    const [row, col] = activeCell;
    const parts = [
      !isOneCellSelected && toA1Text(selection),
      toA1Text([row, col, row, col]),
      sheetContext.displayedText(commandManager.model, formulaBarStore.currentCell),
    ];
    this.#input.element.ariaLabel = parts.filter(Boolean).join(", ");
  }

  /** The wheel scrolls text that is higher than the input, and not the sheet. */
  #keepWheel(event: WheelEvent): void {
    const { scrollHeight, clientHeight } = this.#box;
    if (scrollHeight > clientHeight && !event.ctrlKey && !event.metaKey) event.stopPropagation();
  }

  #place(): void {
    const { style, dataset } = this.#box;
    const { worksheet } = sheetsStore;
    const isEditing =
      formulaBarStore.editMode === "textComponent" && formulaBarStore.currentCell[0] === sheetsStore.activeSheetIndex;
    this.#box.toggleAttribute("data-editing", isEditing);
    if (!worksheet) return;
    const [, row, col] = formulaBarStore.currentCell;
    const pane = panesStore.getPaneByPath([row, col]) ?? panesStore.panes.at(-1)!;
    const { zoom } = scrollStore;
    const rect = getRangeRect(
      isEditing ? selectionStore.includeMergedCells([row, col, row, col]) : selectionStore.activeCell,
      gridDataStore.geometry,
    );
    const [x, y] = [pane.x + (rect.x - pane.origin.x) * zoom, pane.y + (rect.y - pane.origin.y) * zoom];
    const look = CellFormatResolver.of(commandManager.model).resolve(styleAt(worksheet, row, col));
    const { fontFamily, fontSize, isBold, isItalic, color } = look.font;
    const align = look.horizontal === "right" || look.horizontal === "center" ? look.horizontal : "left";
    const cell = { x, y, width: rect.width * zoom, height: rect.height * zoom };
    dataset.align = align;
    Object.assign(style, {
      ...editorBoxStyle({ cell, pane, gridWidth: scrollStore.size.width, align, wraps: look.wraps }),
      paddingInline: `${align === "left" ? look.indent * zoom : 0}px ${align === "right" ? look.indent * zoom : 0}px`,
      fontFamily: CSS.escape(fontFamily),
      fontSize: `calc(${fontSize}pt * ${zoom})`,
      fontWeight: isBold ? "bold" : "normal",
      fontStyle: isItalic ? "italic" : "normal",
      color,
      background: look.fill?.color ?? "",
    });
    style.setProperty("--zoom", `${zoom}`);
  }
}
