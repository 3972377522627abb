/*
 * Adds an entry to the file menu that downloads the document, disabled while exports are pending.
 */
import { type Action, documentHost, exportService, type Feature } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import type { SessionHost } from "./SessionHost.ts";

const { t } = createMessages({
  download: { ru: "Скачать", en: "Download", tr: "İndir", kk: "Жүктеп алу" },
});

const download: Action = {
  name: "download",
  label: t("download"),
  icon: "download",
  isEnabled: () => exportService.pendingExportsCount === 0,
  // The type argument has no effect at runtime, so the page's host must really be a `SessionHost`.
  run: () => documentHost.as<SessionHost>().downloadFile(),
};

export const downloadFeature: Feature = {
  actions: [download],
  menus: { file: [{ order: 20, entries: [download] }] },
};
