import type { RangePath } from "@zorvy/ranges";
import {
  changeConditionalFormats,
  type FormatRule,
  type InstructionContext,
  type RuleChanges,
  rulesOf,
  toRuleRecord,
} from "@zorvy/sheet-operations";
import { action, computed, Initable, observable, service } from "@zorvy/signals";
import { isEqual } from "@zorvy/utils";
import { type CommittedChange, commandManager } from "../../editing/CommandManager.ts";
import { rangeAfterChange } from "../../editing/cellsAfterChange.ts";
import { changeCells } from "../../editing/changeCells.ts";
import { findCounterpart } from "../../editing/findCounterpart.ts";
import { selectionStore } from "../../selection/SelectionStore.ts";
import { sheetsStore } from "../../sheets/SheetsStore.ts";
import { formToRule, newRuleForm, type RuleForm, ruleToForm, withFormStyle } from "./RuleForm.ts";
import { type RuleFieldErrors, validateRule } from "./ruleFaults.ts";

interface Draft {
  /** Unlike the index, the id of the sheet stays the same when sheets are moved. */
  readonly sheetId: number;
  /** The rule in the workbook that is being edited, or `undefined` for a new one. */
  readonly rule: FormatRule | undefined;
  /** All rules of the sheet. */
  readonly rules: readonly FormatRule[];
  /** The fields that the user has changed. The others are updated from the workbook. */
  readonly changes: Partial<RuleForm>;
}

/**
 * The conditional format that the user is editing. It is kept when its panel closes, and discarded when its sheet or
 * rule is deleted.
 */
export class RuleDraftStore extends Initable {
  @observable.ref accessor #draft: Draft | undefined;
  /** Whether the user has tried to save an invalid draft, so that its faults are shown. */
  @observable.ref accessor isRefused = false;
  /** Whether the draft has changes by the user. */
  isTouched = false;

  override init(): void {
    super.init();
    commandManager.emitter.subscribe("afterLoad", () => this.cancel());
    commandManager.emitter.subscribe("afterModelChange", (change) => this.#follow(change));
  }

  get isOpen(): boolean {
    return this.#draft !== undefined;
  }

  get isNew(): boolean {
    return !this.#draft?.rule;
  }

  get sheet(): number {
    return sheetsStore.indexOf(this.#draft?.sheetId);
  }

  @computed get form(): RuleForm {
    const { rule, changes = {} } = this.#draft ?? {};
    return { ...(rule ? ruleToForm(this.sheet, rule, changes.ranges) : newRuleForm), ...changes };
  }

  /** An unchanged condition isn't checked. */
  @computed get faults(): RuleFieldErrors {
    if (!this.isOpen) return {};
    const { ranges, ...others } = validateRule(this.sheet, this.form);
    return { ...(ranges && { ranges }), ...(!this.#keepsCondition && others) };
  }

  /** Begins to edit a rule of the active sheet, or a new one for the selected cells. */
  @action begin(rule?: FormatRule): void {
    const rules = rulesOf(sheetsStore.worksheet!);
    const changes = rule ? {} : { ranges: selectionStore.selections };
    this.#draft = { sheetId: sheetsStore.activeSheetId, rule, rules, changes };
    this.isRefused = this.isTouched = false;
  }

  @action change(changes: Partial<RuleForm>): void {
    this.isTouched = true;
    if (this.#draft) this.#draft = { ...this.#draft, changes: { ...this.#draft.changes, ...changes } };
  }

  /** Applies the changes of the draft to the workbook, if they are complete. */
  write(context: InstructionContext): void {
    const changes = this.#ruleChanges;
    if (changes) changeConditionalFormats(context, this.sheet, changes);
  }

  /** Saves the draft in one undo step, and closes it. Returns `false` if it is invalid or the sheet is locked. */
  @action save(): boolean {
    if (!this.isNew && !Object.keys(this.#draft!.changes).length) {
      this.cancel();
      return true;
    }
    this.isRefused = Object.keys(this.faults).length > 0;
    if (this.isRefused) return false;
    const { sheet, form } = this;
    const ranges = [...form.ranges, ...(this.#draft?.rule?.ranges ?? [])];
    const paths = ranges.map((range): RangePath => [sheet, ...range]);
    const isSaved = changeCells("SaveConditionalFormat", paths, (context) => this.write(context));
    if (isSaved) this.cancel();
    return isSaved;
  }

  @action cancel(): void {
    this.#draft = undefined;
  }

  get #keepsCondition(): boolean {
    const changed = Object.keys(this.#draft?.changes ?? {});
    return !this.isNew && changed.every((name) => /^(ranges|style|stopIfTrue)$/.test(name));
  }

  get #ruleChanges(): RuleChanges | undefined {
    const { rule, changes } = this.#draft ?? {};
    const { ranges } = this.form;
    const { ranges: _, ...others } = changes ?? {};
    // If only the ranges have changed, the rule itself is kept, even if the panel doesn't support all its properties.
    if (rule && !Object.keys(others).length) return changes?.ranges && { update: [{ location: rule, ranges }] };
    const record =
      rule && this.#keepsCondition
        ? withFormStyle(rule, this.form)
        : formToRule(this.form, rule && toRuleRecord(commandManager.model, rule));
    if (!record || !ranges.length) return undefined;
    return rule ? { update: [{ location: rule, ranges, rule: record }] } : { add: [{ ranges, rule: record }] };
  }

  @action #follow(change: CommittedChange): void {
    const draft = this.#followCells(change);
    if (!draft) return;
    const worksheet = commandManager.model.worksheet[this.sheet];
    const rules = worksheet ? rulesOf(worksheet) : [];
    if (rules === draft.rules) return;
    const rule = draft.rule && findCounterpart(draft.rule, draft.rules, rules, describe);
    this.#draft = worksheet && !rule === !draft.rule ? { ...draft, rule, rules } : undefined;
  }

  /** Adjusts the ranges of the draft to a change that moves cells, and returns the draft. */
  #followCells(change: CommittedChange): Draft | undefined {
    const { ranges } = this.#draft?.changes ?? {};
    if (!ranges) return this.#draft;
    const { sheetId } = this.#draft!;
    const after = ranges.flatMap((range) => {
      const next = rangeAfterChange(sheetId, range, change);
      return next ? [next] : [];
    });
    if (!isEqual(after, ranges)) this.#draft = { ...this.#draft!, changes: { ...this.#draft!.changes, ranges: after } };
    return this.#draft;
  }
}

export const ruleDraftStore = service(RuleDraftStore);

/** The contents of a rule without its priority. */
function describe({ rule: { priority, ...fields }, ranges }: FormatRule) {
  return [ranges, fields];
}
