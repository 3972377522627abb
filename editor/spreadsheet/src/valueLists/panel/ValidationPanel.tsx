/*
 * Lists the validations of the active sheet as cards, and gives way to the editor while the draft
 * store has a draft. A click on a card or on the add button puts a draft into that store, which is
 * what switches the view; nothing here holds the choice itself. Deletion bypasses the draft and
 * changes the workbook directly.
 */
import { Button, EmptyPanel, IconButton, TriggerCell } from "@zorvy/design-system";
import { actionTable } from "@zorvy/editor-shared";
import type { RangePath } from "@zorvy/ranges";
import { removeDataValidations, type Validation, validationsOf } from "@zorvy/sheet-operations";
import { observer } from "@zorvy/signals/react";
import { useState } from "react";
import { changeCells } from "../../editing/changeCells.ts";
import { formatRanges } from "../../fields/rangeTexts.ts";
import { sheetsStore } from "../../sheets/SheetsStore.ts";
import { describeValidation } from "../describeValidation.ts";
import { ListEditor } from "./ListEditor.tsx";
import { t } from "./messages.ts";
import { validationDraftStore } from "./ValidationDraftStore.ts";
import "./ValidationPanel.css";

/**
 * The number of cards shown at first, and added by each click on "show more". With 450 validations
 * the list grows from 200 to 400 and then to 450, where the button disappears.
 */
const MAX_CARDS = 200;

/** The validations of the sheet, or the one that is being edited. */
export const ValidationPanel = observer(() => (validationDraftStore.isOpen ? <ListEditor /> : <Cards />));

function begin(validation?: Validation): void {
  validationDraftStore.begin(validation);
  actionTable.count(validation ? "DataValidationOpenRule" : "DataValidationCreateRule", "Sidebar");
}

const Cards = observer(() => {
  const [limit, setLimit] = useState(MAX_CARDS);
  const { worksheet, activeSheetIndex: sheet } = sheetsStore;
  // Validations without ranges apply to no cells, so they get no card and don't count as content
  // of the sheet.
  const validations = worksheet ? validationsOf(worksheet).filter(({ ranges }) => ranges.length) : [];
  // The ranges have no sheet of their own, so the index of the active sheet is put in front.
  const pathsOf = ({ ranges }: Validation) => ranges.map((range): RangePath => [sheet, ...range]);
  // One call of `changeCells` covers all the given validations. "Delete all" passes the full list,
  // including those beyond the limit that have no card yet.
  const remove = (removed: readonly Validation[]) =>
    changeCells("DeleteValidation", removed.flatMap(pathsOf), (context) =>
      removeDataValidations(
        context,
        sheet,
        removed.flatMap(({ ranges }) => ranges),
      ),
    );
  const add = (
    <Button iconLeft="add" testId="add-validation" onClick={() => begin()}>
      {t("add")}
    </Button>
  );
  if (!worksheet) return null;
  if (!validations.length)
    return (
      <EmptyPanel icon="bulletList" text={t("empty")}>
        {add}
      </EmptyPanel>
    );
  return (
    <>
      {add}
      <ul aria-label={t("rules")} className="zrv-validations">
        {validations.slice(0, limit).map((validation, index) => (
          <li key={`${validation.node.sqref}`}>
            <TriggerCell
              label={describeValidation(validation.node)}
              description={formatRanges(pathsOf(validation))}
              testId={`validation-${index}`}
              onClick={() => begin(validation)}
            />
            <IconButton
              icon="delete"
              label={t("remove")}
              testId={`remove-validation-${index}`}
              onClick={() => remove([validation])}
            />
          </li>
        ))}
      </ul>
      {validations.length > limit && <Button onClick={() => setLimit(limit + MAX_CARDS)}>{t("show_more")}</Button>}
      {validations.length > 1 && (
        <Button iconLeft="delete" testId="remove-validations" onClick={() => remove(validations)}>
          {t("remove_all")}
        </Button>
      )}
    </>
  );
});
