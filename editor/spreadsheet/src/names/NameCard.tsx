/*
 * Shows one defined name as a row of fields and buttons, and writes each edit back through
 * `commandManager.change`. The stored reference decides the form: one that can be read as ranges
 * gets a range field, and anything else a formula field. A reference whose cells were deleted gets
 * an empty range field and a notice. In a read-only workbook the fields and the delete button are
 * disabled, but going to the cells still works.
 */
import { IconButton, TextField, Typography } from "@zorvy/design-system";
import { appStore } from "@zorvy/editor-shared";
import { absoluteReferenceText, normalizeFormula, readTypedFormula, translateFormula } from "@zorvy/formulas";
import { getLocale } from "@zorvy/i18n";
import { type RangePath, rangeOf } from "@zorvy/ranges";
import { rangesOfReference, removeDefinedName, renameDefinedName, updateDefinedName } from "@zorvy/sheet-operations";
import { observer } from "@zorvy/signals/react";
import type { DefinedNameNode } from "@zorvy/workbook";
import { commandManager } from "../editing/CommandManager.ts";
import { RangeField } from "../fields/RangeField.tsx";
import { useTextDraft } from "../fields/useTextDraft.ts";
import { goToRange } from "../selection/goToRange.ts";
import { sheetsStore } from "../sheets/SheetsStore.ts";
import { t } from "./messages.ts";

/**
 * Matches only when the whole reference is lost, with or without a sheet: `#REF!` and `A!#REF!`
 * match, `A!#REF!+1` doesn't.
 */
const LOST_CELLS = /^([^!]*!)?#REF!$/;

/** The card of a defined name, with fields for its name and its range or formula. */
export const NameCard = observer(({ node, isCurrent }: { node: DefinedNameNode; isCurrent: boolean }) => {
  const { name = "", localSheetId: sheetIndex, v_: ref = "" } = node;
  // The name alone isn't enough, because the same name can exist once for the workbook and again
  // for a single sheet.
  const key = { name, sheetIndex };
  const isDisabled = appStore.isReadonly;
  const isLost = LOST_CELLS.test(ref);
  // An empty list and `undefined` differ here: the first still shows the range field, so that
  // other cells can be chosen for a lost name, and the second leads to the formula field. A name
  // for the whole workbook has no sheet index and is read as if from the first sheet.
  const cells = isLost ? [] : rangesOfReference(commandManager.model, ref, sheetIndex ?? 0);
  const draft = useTextDraft(name, (text) =>
    commandManager.change({ actionName: "RenameName" }, (context) => renameDefinedName(context, key, text.trim())),
  );
  // Takes the text without a leading "=". Several ranges arrive joined by commas. An empty choice
  // of ranges is stopped before this call, so clearing the range field keeps the old reference.
  const point = (ref: string) =>
    commandManager.change({ actionName: "UpdateName" }, (context) => updateDefinedName(context, key, { ref }));
  return (
    <fieldset className="zrv-name" aria-label={name} data-current={isCurrent}>
      <TextField {...draft} label={t("name")} isLabelHidden isDisabled={isDisabled} testId={`name-${name}`} />
      <IconButton
        icon="arrowRight"
        label={t("go_to")}
        isDisabled={!cells?.length}
        onClick={() => goToRange(cells![0]!)}
      />
      <IconButton
        icon="delete"
        label={t("delete")}
        isDisabled={isDisabled}
        onClick={() =>
          commandManager.change({ actionName: "DeleteName" }, (context) => removeDefinedName(context, key))
        }
      />
      {cells ? (
        <RangeField
          label={t("cells")}
          isLabelHidden
          isDisabled={isDisabled}
          testId={`cells-${name}`}
          value={cells}
          onChange={(paths) => paths.length > 0 && point(paths.map(absoluteText).join(","))}
        />
      ) : (
        <FormulaField formula={ref} isDisabled={isDisabled} testId={`formula-${name}`} onChange={point} />
      )}
      {isLost && (
        <Typography typography="body-sm-regular" color="danger">
          {t("lost")}
        </Typography>
      )}
      {sheetIndex !== undefined && (
        <Typography typography="body-sm-regular" color="secondary">
          {t("only_on", { sheet: sheetsStore.sheets[sheetIndex]?.name ?? "" })}
        </Typography>
      )}
    </fieldset>
  );
});

interface FormulaFieldProps {
  formula: string;
  isDisabled: boolean;
  testId: string;
  onChange(formula: string): void;
}

/** A field for a formula in the user's language. Accepts only formulas that all programs can read. */
function FormulaField({ formula, onChange, ...field }: FormulaFieldProps) {
  // One "=" at the start is dropped along with the spaces before it, so `=SUM(A1)` and `SUM(A1)`
  // read the same. Text that can't be read becomes a lone "=" and goes through the same check.
  const read = (text: string) => normalizeFormula(`=${readTypedFormula(text.replace(/^\s*=/, ""), getLocale()) ?? ""}`);
  const isWrong = (text: string) => {
    const { valid, isMiscounted } = read(text);
    return !valid || isMiscounted;
  };
  // The stored formula is in English and has no "=". Both are converted for display, and
  // `slice(1)` takes the sign off again before the formula is stored.
  const draft = useTextDraft(
    `=${translateFormula(formula, "en", getLocale())}`,
    (text) => onChange(read(text).value.slice(1)),
    { isWrong },
  );
  return (
    <TextField
      {...field}
      {...draft}
      label={t("formula")}
      isLabelHidden
      error={isWrong(draft.value) ? t("wrong_formula") : undefined}
    />
  );
}

function absoluteText(path: RangePath): string {
  return absoluteReferenceText(sheetsStore.sheets[path[0]]!.name ?? "", rangeOf(path));
}
