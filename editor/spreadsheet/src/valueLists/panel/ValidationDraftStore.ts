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
import { cellsAfter } from "../../editing/cellsAfter.ts";
import { changeCells } from "../../editing/changeCells.ts";
import { findAgain } from "../../editing/findAgain.ts";
import { sheetsStore } from "../../sheets/SheetsStore.ts";
import { faultsOf, formOf, type ListFaults, type ListForm, newForm, toSaved } from "./ListForm.ts";
import { t } from "./messages.ts";

interface Draft {
  /** The id of the sheet, which it keeps when sheets are moved. */
  readonly sheetId: number;
  /** The validation that is edited, as it is in the workbook. A new one has none. */
  readonly validation: Validation | undefined;
  /** All validations of the sheet. */
  readonly validations: readonly Validation[];
  /** What the user has changed. The rest follows the workbook. */
  readonly changes: Partial<ListForm>;
}

/** The validation that the user is editing. It outlasts its panel, and ends with its sheet or with itself. */
export class ValidationDraftStore extends Initable {
  @observable.ref accessor #draft: Draft | undefined;
  /** The user has tried to save it, so he is told what is wrong. */
  @observable.ref accessor #isRefused = false;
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

  get validation(): Validation | undefined {
    return this.#draft?.validation;
  }

  @computed get form(): ListForm {
    const { validation, changes } = this.#draft!;
    return { ...(validation ? formOf(this.#sheet, validation) : newForm()), ...changes };
  }

  /** Nothing until the user tries to save. */
  @computed get faults(): ListFaults {
    return this.#isRefused ? faultsOf(this.form) : {};
  }

  /** Begins with a validation of the active sheet, or with a new one for the selected cells. */
  @action begin(validation?: Validation): void {
    const validations = validationsOf(sheetsStore.worksheet!);
    this.#draft = {
      sheetId: sheetsStore.activeSheetId,
      validation,
      validations,
      changes: validation ? {} : newForm(),
    };
    this.#isRefused = this.isTouched = false;
  }

  @action change(changes: Partial<ListForm>): void {
    this.isTouched = true;
    if (this.#draft) this.#draft = { ...this.#draft, changes: { ...this.#draft.changes, ...changes } };
  }

  /** Ends the draft, which is one step of undo. Returns false where something in it is wrong. */
  @action save(): boolean {
    this.#isRefused = Object.keys(faultsOf(this.form)).length > 0;
    if (this.#isRefused) return false;
    const isSaved = changeCells("SaveValidation", this.form.paths, (context) => this.#write(context));
    if (isSaved) this.cancel();
    return isSaved;
  }

  /** Shows what the draft would make of the cells, unless something in it is wrong. */
  preview(context: InstructionContext): void {
    if (this.#draft && !Object.keys(faultsOf(this.form)).length) this.#write(context);
  }

  #write(context: InstructionContext) {
    const { form, validation } = this;
    const sheet = this.#sheet;
    const id = validation ? validationId(sheet, validation.node.sqref) : "";
    const { changes } = this.#draft!;
    const keepsValues = !(changes.kind || changes.items || "source" in changes);
    if (form.kind !== "other") return saveValidation(context, { ...toSaved(form, id, sheet), keepsValues });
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
      draft.validation && findAgain(draft.validation, draft.validations, validations, ({ node }) => node);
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
    ...(form.paths && { paths: form.paths.flatMap((path) => cellsAfter(path, change)) }),
    ...(form.source && { source: cellsAfter(form.source, change)[0] }),
  };
}
