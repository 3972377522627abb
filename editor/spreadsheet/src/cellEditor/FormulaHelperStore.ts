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
import { canAnswer } from "../outside/canAnswer.ts";
import { formulaBarStore } from "./FormulaBarStore.ts";

type Help = Awaited<ReturnType<typeof loadFunctionHelp>>;

/** Helps with the formula that is being typed: it suggests names, and explains the function around the caret. */
export class FormulaHelperStore extends Initable {
  /** The suggestion that Tab takes. */
  @observable.ref accessor selectedIndex = 0;
  /** The user has gone to that suggestion himself, so Enter takes it too. */
  @observable.ref accessor isChosen = false;
  /** Until the user folds the description of a function away: then no other function has one either. */
  @observable.ref accessor isDescribing = true;
  @observable.ref accessor #help: Help | undefined;
  /** The text for which the user has closed the help. */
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
      .filter(({ name, type }) => type === "name" || canAnswer(name));
  }

  /** The call at the caret, and what there is to say of its function. */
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

  /** Replaces what was typed of a name with a suggestion, and sets the caret after the bracket of a function. */
  @action complete(suggestion = this.suggestions[this.selectedIndex]!): void {
    const { textInput, selection } = formulaBarStore;
    const start = selection.end - this.#prefix.length;
    const written = suggestion.name + (suggestion.type === "function" ? "(" : "");
    const caret = start + written.length;
    const rest = textInput.slice(selection.end);
    const text = textInput.slice(0, start) + written + (written.endsWith("(") ? rest.replace(/^\(/, "") : rest);
    formulaBarStore.setText(FormattedText.of(text), { start: caret, end: caret });
  }

  /** Until the formula changes. */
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
    // In front of its bracket, the name of a function is complete.
    return textInput[selection.end] === "(" && functionNamed(name, getLocale()) ? "" : name;
  }
}

export const formulaHelperStore = service(FormulaHelperStore);
