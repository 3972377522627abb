import type { Action, Feature } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import { observable } from "@zorvy/signals";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { staticSettingsStore } from "../settings/StaticSettingsStore.ts";
import { saveCopy, tellOfCopy } from "./saveCopy.ts";

const { t } = createMessages({
  save_copy: {
    ru: "Сохранить копию на Stowly",
    en: "Save a copy to Lumoko Stowly",
    tr: "Kopyasını Lumoko Stowly’ye kaydet",
    kk: "Көшірмесін Stowly-ге сақтау",
  },
});

/** Saving takes a while, and a second click would make a second file. */
const isSavingCopy = observable.box(false);

const saveCopyAction: Action = {
  name: "saveCopy",
  label: t("save_copy"),
  icon: "saveAs",
  isEnabled: () =>
    !isSavingCopy.get() && !sessionAppStore.isDraftMode && staticSettingsStore.values.createCopyEnabled !== false,
  async run() {
    isSavingCopy.set(true);
    const copy = await saveCopy("stowlyErrorTitle");
    isSavingCopy.set(false);
    if (copy) tellOfCopy(copy);
  },
};

/** Offers to keep a copy in the user's cloud drive, which the page around this one can reach. */
export const saveCopyFeature: Feature = {
  actions: [saveCopyAction],
  menus: { file: [{ order: 20, entries: [saveCopyAction] }] },
};
