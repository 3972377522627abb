import { DocumentKind } from "@zorvy/constants";
import type { DesktopConfig } from "@zorvy/desktop";

export const fileContexts: DesktopConfig["fileContexts"] = {
  [DocumentKind.DOC]: {
    emptyFileName: "Новый документ.docx",
    filters: [{ name: "Docx file", extensions: ["docx"] }],
    defaultExt: ".docx",
  },
  [DocumentKind.XLS]: {
    emptyFileName: "Новая таблица.xlsx",
    filters: [{ name: "Excel file", extensions: ["xlsx"] }],
    defaultExt: ".xlsx",
  },
};
