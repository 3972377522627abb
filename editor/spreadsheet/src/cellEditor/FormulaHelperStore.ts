import {
  type FunctionHelpEntry,
  functionAtCaret,
  functionNamed,
  loadFunctionHelp,
  nameAtCaret,
  type Suggestion,
  type TypedCall,
} from "@zorvy/formulas";
import { FormattedText } from "@zorvy/grid";
import { foldCase, getLocale } from "@zorvy/i18n";
import { isVisibleDefinedName } from "@zorvy/sheet-operations";
import { action, computed, Initable, observable, reaction, runInAction, service, when } from "@zorvy/signals";
import { commandManager } from "../editing/CommandManager.ts";
import { isFunctionAvailable } from "../outside/isFunctionAvailable.ts";
import { formulaBarStore } from "./FormulaBarStore.ts";

type Help = Awaited<ReturnType<typeof loadFunctionHelp>>;

/** Assistance for the edited formula: suggests names, and explains the function at the caret. */
export class FormulaHelperStore extends Initable {
  /** The index of the suggestion that Tab inserts. */
  @observable.ref accessor selectedIndex = 0;
  /** Whether the user has moved to the suggestion with the arrow keys, so that Enter inserts it as well. */
  @observable.ref accessor isChosen = false;
  /** Whether function descriptions are expanded. Applies to all functions. */
  @observable.ref accessor isDescribing = true;
  @observable.ref accessor #help: Help | undefined;
  /** The text at which the user closed the panel. */
  @observable.ref accessor #dismissed: string | undefined;

  override init(): void {
    super.init();
    when(
      () => this.#isTypingFormula,
      async () => {
        const help = await loadFunctionHelp();
        runInAction(() => (this.#help = help));
      },
    );
    reaction(
      () => this.#prefix,
      action(() => Object.assign(this, { selectedIndex: 0, isChosen: false })),
    );
  }

  @computed get suggestions(): readonly Suggestion[] {
    const prefix = this.#prefix;
    if (!prefix || !this.#help || !this.#isShown) return [];
    const typed = foldCase(prefix);
    const names = commandManager.model.workbook.definedNames.definedName
      .filter((node) => isVisibleDefinedName(node) && foldCase(node.name ?? "").startsWith(typed))
      .map(({ name = "" }): Suggestion => ({ name, type: "name" }));
    return this.#help
      .suggestFunctions(prefix, getLocale(), names)
      .filter(({ name, type }) => type === "name" || isFunctionAvailable(name));
  }

  /** The function call at the caret, and the help of its function. */
  @computed get call(): (TypedCall & { readonly help: FunctionHelpEntry }) | undefined {
    if (!this.#isShown || this.suggestions.length) return undefined;
    const { textInput, selection } = formulaBarStore;
    const call = functionAtCaret(textInput, selection.end, getLocale());
    const help = call && this.#help?.getFunctionHelp(call.name, getLocale());
    return help && { ...call, help };
  }

  @action select(step: 1 | -1): void {
    const { length } = this.suggestions;
    this.selectedIndex = (this.selectedIndex + step + length) % length;
    this.isChosen = true;
  }

  @action setDescribing(isDescribing: boolean): void {
    this.isDescribing = isDescribing;
  }

  /** Replaces the typed part of a name with a suggestion. The caret moves after the opening bracket of a function. */
  @action complete(suggestion = this.suggestions[this.selectedIndex]!): void {
    const { textInput, selection } = formulaBarStore;
    const start = selection.end - this.#prefix.length;
    const written = suggestion.name + (suggestion.type === "function" ? "(" : "");
    const caret = start + written.length;
    const rest = textInput.slice(selection.end);
    const text = textInput.slice(0, start) + written + (written.endsWith("(") ? rest.replace(/^\(/, "") : rest);
    formulaBarStore.setText(FormattedText.of(text), { start: caret, end: caret });
  }

  /** Closes the panel until the formula changes. */
  @action dismiss(): void {
    this.#dismissed = formulaBarStore.textInput;
  }

  get #isTypingFormula(): boolean {
    return formulaBarStore.isEditing && formulaBarStore.isFormula;
  }

  get #isShown(): boolean {
    return this.#isTypingFormula && this.#dismissed !== formulaBarStore.textInput;
  }

  @computed get #prefix(): string {
    const { textInput, selection } = formulaBarStore;
    if (!this.#isTypingFormula || selection.start !== selection.end) return "";
    const name = nameAtCaret(textInput, selection.end);
    // If a bracket follows the caret, the function name is complete.
    return textInput[selection.end] === "(" && functionNamed(name, getLocale()) ? "" : name;
  }
}

export const formulaHelperStore = service(FormulaHelperStore);
