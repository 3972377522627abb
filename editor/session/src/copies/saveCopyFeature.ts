import { type Action, type Feature, lazyComponent } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import { observable } from "@zorvy/signals";
import { frameGuest, tell } from "../hostFrame/FrameGuest.ts";
import { hostFrame } from "../hostFrame/HostFrame.ts";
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
  share: { ru: "Поделиться", en: "Share", tr: "Paylaş", kk: "Бөлісу" },
});

export const share: Action = {
  name: "share",
  label: t("share"),
  worksAnywhere: true,
  run: () => tell("handleShare"),
};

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

/** What a page has in the frame of another one. */
export const frameFeature: Feature = {
  actions: [share, saveCopyAction],
  menus: { file: [{ order: 20, entries: [saveCopyAction] }] },
  slots: {
    headerRight: [
      {
        order: 95,
        isShown: () => hostFrame().settings.isSharable === true,
        component: lazyComponent(() => import("../hostFrame/ShareButton.tsx"), "ShareButton"),
      },
    ],
  },
  services: [frameGuest],
};
