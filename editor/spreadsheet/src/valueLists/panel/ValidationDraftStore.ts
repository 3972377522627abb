import { toastStore } from "@zorvy/design-system/core";
import { mergeRanges, rangeOf, toSqref } from "@zorvy/ranges";
import {
  type InstructionContext,
  saveValidation,
  updateDataValidation,
  type Validation,
  validationId,
  validationsOf,
} from "@zorvy/sheet-operations";
import { action, computed, Initable, observable, service } from "@zorvy/signals";
import { type CommittedChange, commandManager } from "../../editing/CommandManager.ts";
import { cellsAfterChange } from "../../editing/cellsAfterChange.ts";
import { changeCells } from "../../editing/changeCells.ts";
import { findCounterpart } from "../../editing/findCounterpart.ts";
import { sheetsStore } from "../../sheets/SheetsStore.ts";
import {
  type ListFieldErrors,
  type ListForm,
  newListForm,
  toSavedValidation,
  validateList,
  validationToForm,
} from "./ListForm.ts";
import { t } from "./messages.ts";

interface Draft {
  /** Unlike the index, the id of the sheet stays the same when sheets are moved. */
  readonly sheetId: number;
  /** The validation in the workbook that is being edited, or `undefined` for a new one. */
  readonly validation: Validation | undefined;
  /** All validations of the sheet. */
  readonly validations: readonly Validation[];
  /** The fields that the user has changed. The others are updated from the workbook. */
  readonly changes: Partial<ListForm>;
}

/**
 * The validation that the user is editing. It is kept when its panel closes, and discarded when its sheet or the
 * validation is deleted.
 */
export class ValidationDraftStore extends Initable {
  @observable.ref accessor #draft: Draft | undefined;
  /** Whether the user has tried to save an invalid draft, so that its faults are shown. */
  @observable.ref accessor #isRefused = false;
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

  get validation(): Validation | undefined {
    return this.#draft?.validation;
  }

  @computed get form(): ListForm {
    const { validation, changes } = this.#draft!;
    return { ...(validation ? validationToForm(this.#sheet, validation) : newListForm()), ...changes };
  }

  /** Empty until the user tries to save. */
  @computed get faults(): ListFieldErrors {
    return this.#isRefused ? validateList(this.form) : {};
  }

  /** Begins to edit a validation of the active sheet, or a new one for the selected cells. */
  @action begin(validation?: Validation): void {
    const validations = validationsOf(sheetsStore.worksheet!);
    this.#draft = {
      sheetId: sheetsStore.activeSheetId,
      validation,
      validations,
      changes: validation ? {} : newListForm(),
    };
    this.#isRefused = this.isTouched = false;
  }

  @action change(changes: Partial<ListForm>): void {
    this.isTouched = true;
    if (this.#draft) this.#draft = { ...this.#draft, changes: { ...this.#draft.changes, ...changes } };
  }

  /** Saves the draft in one undo step, and closes it. Returns `false` if it is invalid. */
  @action save(): boolean {
    this.#isRefused = Object.keys(validateList(this.form)).length > 0;
    if (this.#isRefused) return false;
    const isSaved = changeCells("SaveValidation", this.form.paths, (context) => this.#write(context));
    if (isSaved) this.cancel();
    return isSaved;
  }

  /** Applies the draft to the workbook for a preview, if it is valid. */
  preview(context: InstructionContext): void {
    if (this.#draft && !Object.keys(validateList(this.form)).length) this.#write(context);
  }

  #write(context: InstructionContext) {
    const { form, validation } = this;
    const sheet = this.#sheet;
    const id = validation ? validationId(sheet, validation.node.sqref) : "";
    const { changes } = this.#draft!;
    const keepsValues = !(changes.kind || changes.items || "source" in changes);
    if (form.kind !== "other") return saveValidation(context, { ...toSavedValidation(form, id, sheet), keepsValues });
    const ranges = form.paths.filter(([own]) => own === sheet).map(rangeOf);
    return updateDataValidation(context, { id, sheetIndex: sheet, seqRef: toSqref(mergeRanges(ranges)) });
  }

  @action cancel(): void {
    this.#draft = undefined;
    this.isTouched = false;
  }

  get #sheet(): number {
    return sheetsStore.indexOf(this.#draft?.sheetId);
  }

  @action #follow(change: CommittedChange): void {
    const draft = this.#draft;
    const sheet = this.#sheet;
    const worksheet = commandManager.model.worksheet[sheet];
    if (!draft || !worksheet) {
      this.cancel();
      return;
    }
    const validations = validationsOf(worksheet);
    const validation =
      draft.validation && findCounterpart(draft.validation, draft.validations, validations, ({ node }) => node);
    const changes = followCells(draft.changes, change);
    const isGone = !validation && !!draft.validation;
    this.#draft = isGone ? undefined : { ...draft, validation, validations, changes };
    if (isGone && change.origin === "remote") {
      const [title, children] = [t("changed_another_user_title"), t("changed_another_user_message")];
      toastStore.create({ id: "validation-changed", feedback: "info", title, children });
    }
  }
}

export const validationDraftStore = service(ValidationDraftStore);

function followCells(form: Partial<ListForm>, change: CommittedChange): Partial<ListForm> {
  return {
    ...form,
    ...(form.paths && { paths: form.paths.flatMap((path) => cellsAfterChange(path, change)) }),
    ...(form.source && { source: cellsAfterChange(form.source, change)[0] }),
  };
}
