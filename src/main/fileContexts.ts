/*
 * Supplies the desktop configuration with its file dialog filters and, for text documents and
 * spreadsheets, the empty file name and default extension. Labels come from one table in four
 * languages and are translated by getters at each read. Filter extensions are written without a
 * dot, while defaultExt and the file names include it.
 */
import { DocumentKind } from "@zorvy/constants";
import type { DesktopConfig } from "@zorvy/desktop";
import { createMessages } from "@zorvy/i18n";

const { t } = createMessages({
  new_document: { ru: "Новый документ", en: "New document", tr: "Yeni belge", kk: "Жаңа құжат" },
  new_spreadsheet: { ru: "Новая таблица", en: "New spreadsheet", tr: "Yeni tablo", kk: "Жаңа кесте" },
  documents: { ru: "Docx file", en: "Docx file", tr: "Docx file", kk: "Docx file" },
  spreadsheets: { ru: "Excel file", en: "Excel file", tr: "Excel file", kk: "Excel file" },
  all: {
    ru: "Документы и таблицы",
    en: "Documents and spreadsheets",
    tr: "Belgeler ve tablolar",
    kk: "Құжаттар мен кестелер",
  },
});

/** The name is read when a dialog opens, because the language isn't known yet when the configuration is created. */
const filter = (key: "documents" | "spreadsheets" | "all", extensions: string[]) => ({
  get name() {
    return t(key);
  },
  extensions,
});

export const openFileFilters: DesktopConfig["openFileFilters"] = [filter("all", ["docx", "xlsx"])];

export const fileContexts: DesktopConfig["fileContexts"] = {
  [DocumentKind.DOC]: {
    // Copying this object with a spread would run the getter once and freeze the name in the
    // language of that moment.
    get emptyFileName() {
      return `${t("new_document")}.docx`;
    },
    filters: [filter("documents", ["docx"])],
    defaultExt: ".docx",
  },
  [DocumentKind.XLS]: {
    get emptyFileName() {
      return `${t("new_spreadsheet")}.xlsx`;
    },
    filters: [filter("spreadsheets", ["xlsx"])],
    defaultExt: ".xlsx",
  },
};
