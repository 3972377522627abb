/*
 * Turns the error code of a formula with data from outside the workbook into a title, a text and
 * up to two buttons for the hover card. `viewOf` chooses the explanation from the code and from
 * the text of the formula, and `OutsideError` only lays it out. The buttons carry `data-action`,
 * by which the click handler of the surrounding card knows to close it.
 */
import { Button, Icon, Typography } from "@zorvy/design-system";
import { actionTable, openHelp } from "@zorvy/editor-shared";
import { AI_FUNCTION } from "@zorvy/formulas";
import { createMessages } from "@zorvy/i18n";
import type { CellPath } from "@zorvy/ranges";
import { observer } from "@zorvy/signals/react";
import { aiErrorView, cancelRequestRemedy } from "../aiCells/aiErrorView.ts";
import { explainErrorValue } from "../cellErrors/findCellError.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { explainImportError } from "../importRanges/explainImportError.ts";
import type { ErrorExplanation } from "../outside/ErrorExplanation.ts";
import "./OutsideError.css";

const { t } = createMessages({
  loading_title: { ru: "Загружается…", en: "Loading…", tr: "Yükleniyor…", kk: "Жүктелуде…" },
  loading: {
    ru: "Ответ появится в ячейке, как только придёт.",
    en: "The answer will be in the cell as soon as it comes.",
    tr: "Yanıt gelir gelmez hücrede görünecek.",
    kk: "Жауап келген бойда ұяшықта пайда болады.",
  },
  help: { ru: "Подробнее", en: "Learn more", tr: "Daha fazla bilgi", kk: "Толығырақ" },
  others_title: {
    ru: "Функция должна стоять одна",
    en: "This function must stand alone",
    tr: "İşlev tek başına olmalı",
    kk: "Функция жеке тұруы керек",
  },
  others: {
    ru: "Уберите из формулы всё остальное и сошлитесь на эту ячейку из другой.",
    en: "Remove everything else from the formula, and refer to this cell from another one.",
    tr: "Formüldeki diğer her şeyi çıkarın ve bu hücreye başka bir hücreden başvurun.",
    kk: "Формуладан қалғанның бәрін алып тастап, бұл ұяшыққа басқасынан сілтеңіз.",
  },
});

/**
 * Explains in the card of a cell why its formula has no value from outside the workbook, with a command to fix that if
 * there is one.
 */
export const OutsideError = observer(({ error, cell }: { error: string; cell: CellPath }) => {
  const view = viewOf(error, cell);
  // Without an explanation for the code, the card falls back to the general text for `#N/A`, so it
  // is never empty.
  if (!view) {
    return (
      <Typography as="p" typography="body-sm-regular" color="danger" className="zrv-cell-error">
        {explainErrorValue("#N/A")}
      </Typography>
    );
  }
  const { icon, title, text, hasHelp, remedy } = view;
  return (
    <section className="zrv-outside-error" data-testid="outside-error">
      <Typography as="p" typography="body-md-medium">
        {icon && <Icon name={icon} />} {title}
      </Typography>
      <Typography as="p" typography="body-sm-regular" color="secondary">
        {text}
      </Typography>
      {remedy && (
        <Button data-action="remedy" testId="remedy" onClick={() => void remedy.run()}>
          {remedy.label}
        </Button>
      )}
      {hasHelp && openHelp && (
        <Button view="flat" data-action={openHelp.name} onClick={() => actionTable.run(openHelp!, "Popup")}>
          {t("help")}
        </Button>
      )}
    </section>
  );
});

function viewOf(error: string, cell: CellPath): ErrorExplanation | undefined {
  // Decided before the formula is read, so the advice is the same for AI and import functions.
  if (error === "with-other-function") return { title: t("others_title"), text: t("others") };
  const [sheet, row, column] = cell;
  // `v_` holds the formula without its equals sign, so the function's name can be compared from
  // the first character. The fallback keeps `startsWith` from failing if the cell has no formula.
  // The sheet index must exist in the model.
  const formula = commandManager.model.worksheet[sheet]!.sheetData.formulaAt(row, column)?.v_ ?? "";
  const isAi = formula.startsWith(AI_FUNCTION);
  // Waiting looks the same for both kinds of formula, but only an AI request gets a button, which
  // cancels it. If `isAi` is false, the spread adds no `remedy`, and the button isn't rendered.
  if (error === "loading") {
    return {
      icon: "clock",
      title: t("loading_title"),
      text: t("loading"),
      ...(isAi && { remedy: cancelRequestRemedy(cell) }),
    };
  }
  return isAi ? aiErrorView(error, cell) : explainImportError(error, cell);
}
