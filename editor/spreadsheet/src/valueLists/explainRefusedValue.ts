import { createMessages } from "@zorvy/i18n";
import { validationAt } from "@zorvy/sheet-operations";
import { formulaBarStore } from "../cellEditor/FormulaBarStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { describeValidation } from "./describeValidation.ts";

const { t } = createMessages({
  title: {
    ru: "Это значение сюда не подходит",
    en: "This cell doesn’t take such a value",
    tr: "Bu hücre böyle bir değer almaz",
    kk: "Бұл ұяшық мұндай мәнді қабылдамайды",
  },
  text: {
    ru: "{allowed}. Исправьте значение или нажмите Esc, чтобы вернуть прежнее.",
    en: "{allowed}. Change the value, or press Esc to have the old one back.",
    tr: "{allowed}. Değeri düzeltin veya eskisine dönmek için Esc tuşuna basın.",
    kk: "{allowed}. Мәнді түзетіңіз немесе бұрынғысын қайтару үшін Esc басыңыз.",
  },
});

/** What the cell that is edited takes: in the words of whoever has made its validation, if there are any. */
export function explainRefusedValue(): { title: string; children: string } | undefined {
  const validation = validationAt(commandManager.model, formulaBarStore.currentCell);
  if (!validation) return undefined;
  const { errorTitle, error } = validation.node;
  const allowed = describeValidation(validation.node);
  return { title: errorTitle || t("title"), children: error || t("text", { allowed }) };
}
