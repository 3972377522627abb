import { type Action, exportService, type Feature } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import { exportDocument } from "./exportDocument.ts";

const { t } = createMessages({
  download: { ru: "Скачать", en: "Download", tr: "İndir", kk: "Жүктеп алу" },
});

const download: Action = {
  name: "download",
  label: t("download"),
  icon: "download",
  isEnabled: () => exportService.pendingExportsCount === 0,
  run: () => exportDocument("OOXML", {}),
};

/** Gives the user a copy of the document as a file of their own. */
export const downloadFeature: Feature = {
  actions: [download],
  menus: { file: [{ order: 20, entries: [download] }] },
};
