import { toastStore } from "@zorvy/design-system/core";
import { when } from "@zorvy/signals";
import {
  type ComputedField,
  type FieldEvaluation,
  type FieldLockNode,
  TocIdentity,
  UnsupportedComplexFieldIdentity,
} from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { leavesIn } from "../positions/selectedNodes.ts";
import { documentView } from "../view/DocumentView.ts";
import { applyInlineField } from "./applyInlineField.ts";
import { applyContents } from "./contents/applyContents.ts";
import { pageNumbersIn } from "./contents/entries.ts";
import { PageFinder, type PageLookup } from "./createPageFieldContext.ts";
import { fieldsAround, fieldsAt, isUpdatable } from "./fieldsAround.ts";
import { t } from "./messages.ts";

/** New page numbers can make an entry longer and move the headings again. */
const MAX_PASSES = 3;

/**
 * Returns the updatable fields that the selection touches. Omits fields within a table of contents that is updated
 * itself.
 */
export function selectedFields(): ComputedField[] {
  const fields = touchedFields().filter(isUpdatable);
  return fields.filter((field) => !fieldsAround(field).some((outer) => outer !== field && TocIdentity.is(outer)));
}

function touchedFields(): FieldLockNode[] {
  const touched = editorSelection.ranges.flatMap((range) =>
    range.isCaret ? fieldsAt(range) : [...leavesIn(range)].flatMap(fieldsAround),
  );
  return [...new Set(touched)];
}

/**
 * Updates the selected fields or, if there are none, all tables of contents. Notifies the user if only locked or
 * unsupported fields are selected.
 */
export async function updateSelectedFields(): Promise<void> {
  const fields = selectedFields();
  if (!fields.length && touchedFields().some((field) => field.fldLock || UnsupportedComplexFieldIdentity.is(field))) {
    notifyOfFailure("not_evaluated");
    return;
  }
  const meant = fields.length ? fields : [...commandManager.document.tocs].filter(isUpdatable);
  if (meant.length) await updateFields(meant);
}

/** Updates fields as one undo step after the layout is complete. Notifies the user if any of them fail. */
export async function updateFields(fields: readonly ComputedField[]): Promise<void> {
  while (isLayoutBuilding()) await when(() => !isLayoutBuilding());
  const point = commandManager.currentPoint;
  const failure = applyFields(fields, new PageFinder());
  if (failure) notifyOfFailure(failure);
  if (commandManager.currentPoint !== point) await correctPageNumbers(fields);
}

function notifyOfFailure(failure: Parameters<typeof t>[0]): void {
  toastStore.create({ id: "field-not-updated", feedback: "warning", title: t(failure) });
}

/** Updates fields with the present layout. Returns the reason if any field wasn't updated. */
export const applyFields = command(
  { actionName: "updateFields" },
  (fields: readonly ComputedField[], pages: PageLookup) => {
    let failure: "only_page_numbers" | "bookmark_not_found" | "not_evaluated" | undefined;
    for (const field of fields) {
      if (!isUpdatable(field)) continue;
      if (!TocIdentity.is(field)) failure = failureOf(applyInlineField(field, pages)) ?? failure;
      else if (!applyContents(field, pages)) failure = "only_page_numbers";
    }
    return failure;
  },
);

/**
 * Corrects page numbers after the update of fields has moved the headings that they refer to. The corrections belong to
 * the undo step of that update.
 */
export async function correctPageNumbers(fields: readonly ComputedField[]): Promise<void> {
  let isUndone = false;
  const stop = commandManager.emitter.subscribe("afterModelChange", ({ origin }) => {
    isUndone ||= origin === "undo";
  });
  try {
    await repeatUntilSettled(() => {
      if (!isUndone) applyPageNumbers(fields);
    });
  } finally {
    stop();
  }
}

/** Runs `change` after each layout until it no longer changes the document. */
async function repeatUntilSettled(change: () => void): Promise<void> {
  let changes = 0;
  const stop = commandManager.emitter.subscribe("afterModelChange", () => {
    changes++;
  });
  try {
    for (let pass = 0; pass < MAX_PASSES; pass++) {
      while (isLayoutBuilding()) await when(() => !isLayoutBuilding());
      const seen = changes;
      change();
      if (changes === seen) return;
    }
  } finally {
    stop();
  }
}

const applyPageNumbers = command(
  { actionName: "updatePageNumbers", forceGroup: true },
  (fields: readonly ComputedField[]) => {
    const pages = new PageFinder();
    const numbers = fields
      .filter(isUpdatable)
      .flatMap((field) => (TocIdentity.is(field) ? pageNumbersIn(field) : field));
    for (const number of numbers) applyInlineField(number, pages);
  },
);

function failureOf(evaluation: FieldEvaluation) {
  if (evaluation.status === "success") return undefined;
  return evaluation.status === "notEvaluated" && evaluation.reason === "bookmarkNotFound"
    ? "bookmark_not_found"
    : "not_evaluated";
}

function isLayoutBuilding(): boolean {
  return documentView.builder?.state === "building";
}
