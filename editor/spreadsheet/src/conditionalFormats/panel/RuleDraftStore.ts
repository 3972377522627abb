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
import { rangeAfter } from "../../editing/cellsAfter.ts";
import { changeCells } from "../../editing/changeCells.ts";
import { findAgain } from "../../editing/findAgain.ts";
import { selectionStore } from "../../selection/SelectionStore.ts";
import { sheetsStore } from "../../sheets/SheetsStore.ts";
import { emptyForm, type RuleForm, restyle, toForm, toRecord } from "./RuleForm.ts";
import { faultsOf, type RuleFaults } from "./ruleFaults.ts";

interface Draft {
  /** The id of the sheet, which it keeps when sheets are moved. */
  readonly sheetId: number;
  /** The rule that is edited, as it is in the workbook. A new one has none. */
  readonly rule: FormatRule | undefined;
  /** All rules of the sheet. */
  readonly rules: readonly FormatRule[];
  /** What the user has changed. The rest follows the workbook. */
  readonly changes: Partial<RuleForm>;
}

/** The conditional format that the user is editing. It outlasts its panel, and ends with its sheet or its rule. */
export class RuleDraftStore extends Initable {
  @observable.ref accessor #draft: Draft | undefined;
  /** The user has tried to save it, so he is told what is wrong. */
  @observable.ref accessor isRefused = false;
  /** Whether something would be lost if it were given up. */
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
    return { ...(rule ? toForm(this.sheet, rule, changes.ranges) : emptyForm), ...changes };
  }

  /** A condition that the user leaves alone has none. */
  @computed get faults(): RuleFaults {
    if (!this.isOpen) return {};
    const { ranges, ...others } = faultsOf(this.sheet, this.form);
    return { ...(ranges && { ranges }), ...(!this.#keepsCondition && others) };
  }

  /** Begins with a rule of the active sheet, or with a new one for the selected cells. */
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

  /** Makes the changes of the draft as far as it is whole. */
  write(context: InstructionContext): void {
    const changes = this.#ruleChanges;
    if (changes) changeConditionalFormats(context, this.sheet, changes);
  }

  /**
   * Ends the draft, which is one step of undo. Returns false where something in it is wrong, or the sheet is locked.
   */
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
    // What only gets other cells keeps its form, also one that the panel doesn't know.
    if (rule && !Object.keys(others).length) return changes?.ranges && { update: [{ location: rule, ranges }] };
    const record =
      rule && this.#keepsCondition
        ? restyle(rule, this.form)
        : toRecord(this.form, rule && toRuleRecord(commandManager.model, rule));
    if (!record || !ranges.length) return undefined;
    return rule ? { update: [{ location: rule, ranges, rule: record }] } : { add: [{ ranges, rule: record }] };
  }

  @action #follow(change: CommittedChange): void {
    const draft = this.#followCells(change);
    if (!draft) return;
    const worksheet = commandManager.model.worksheet[this.sheet];
    const rules = worksheet ? rulesOf(worksheet) : [];
    if (rules === draft.rules) return;
    const rule = draft.rule && findAgain(draft.rule, draft.rules, rules, describe);
    this.#draft = worksheet && !rule === !draft.rule ? { ...draft, rule, rules } : undefined;
  }

  /** The draft, with the ranges that the user has chosen where their cells are now. */
  #followCells(change: CommittedChange): Draft | undefined {
    const { ranges } = this.#draft?.changes ?? {};
    if (!ranges) return this.#draft;
    const { sheetId } = this.#draft!;
    const after = ranges.flatMap((range) => {
      const next = rangeAfter(sheetId, range, change);
      return next ? [next] : [];
    });
    if (!isEqual(after, ranges)) this.#draft = { ...this.#draft!, changes: { ...this.#draft!.changes, ranges: after } };
    return this.#draft;
  }
}

export const ruleDraftStore = service(RuleDraftStore);

/** What a rule says, wherever it stands among the others. */
function describe({ rule: { priority, ...fields }, ranges }: FormatRule) {
  return [ranges, fields];
}
