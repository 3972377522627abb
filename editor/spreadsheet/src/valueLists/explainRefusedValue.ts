/*
 * Builds the notice shown when the current cell refuses a value. Texts stored in the validation
 * come first, and generated ones fill the gaps.
 */
import { createMessages } from "@zorvy/i18n";
import { validationAt } from "@zorvy/sheet-operations";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { describeAllowedValues } from "./describeAllowedValues.ts";

const { t } = createMessages({
  title: {
    ru: "Это значение сюда не подходит",
    en: "This value isn’t allowed here",
    tr: "Bu hücre böyle bir değer almaz",
    kk: "Бұл ұяшық мұндай мәнді қабылдамайды",
  },
  text: {
    ru: "{allowed}. Исправьте значение или нажмите Esc, чтобы вернуть прежнее.",
    en: "{allowed}. Change the value, or press Esc to restore the old one.",
    tr: "{allowed}. Değeri düzeltin veya eskisine dönmek için Esc tuşuna basın.",
    kk: "{allowed}. Мәнді түзетіңіз немесе бұрынғысын қайтару үшін Esc басыңыз.",
  },
});

/**
 * Returns the notice for a value that the edited cell has refused: the error message of its validation, or a
 * description of the accepted values.
 */
export function explainRefusedValue(): { title: string; children: string } | undefined {
  const cell = formulaBarStore.currentCell;
  const validation = validationAt(commandManager.model, cell);
  // Without a validation there is nothing to explain, so callers must handle `undefined`.
  if (!validation) return undefined;
  const { errorTitle, error } = validation.node;
  // Title and text fall back separately: a validation with only an `errorTitle` keeps it above the
  // generated description. `||` also replaces empty strings, and the allowed values are computed
  // only if `error` is missing or empty.
  return {
    title: errorTitle || t("title"),
    children: error || t("text", { allowed: describeAllowedValues(validation, cell) }),
  };
}
