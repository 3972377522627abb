/*
 * Declares the file commands and places them in the file menu, the toolbar and the banner area.
 * The actions hold no logic: each `run` passes the call to `desktopActions`, while `documentHost`
 * supplies the state they depend on. The same action objects serve the menu and the toolbar, so a
 * changed label or key applies in both. `save` and `saveAs` are the ones that don't set
 * `needsNoDocument`.
 */
import { createMessages } from "@zorvy/i18n";
import type { Action } from "../actions/Action.ts";
import { desktopActions } from "../desktop/DesktopActions.ts";
import type { Feature } from "../Feature.ts";
import { documentHost } from "../host/DocumentHost.ts";
import { lazyComponent } from "../rendering/lazyComponent.ts";

/**
 * `ReadOnlyBanner` has its own copy of the `save_as` text, so change both together.
 */
const { t } = createMessages({
  new: { ru: "Создать", en: "New", tr: "Yeni", kk: "Жасау" },
  open: { ru: "Открыть…", en: "Open…", tr: "Aç…", kk: "Ашу…" },
  recent: { ru: "Недавние файлы", en: "Recent files", tr: "Son dosyalar", kk: "Соңғы файлдар" },
  save: { ru: "Сохранить", en: "Save", tr: "Kaydet", kk: "Сақтау" },
  save_as: { ru: "Сохранить как…", en: "Save as…", tr: "Farklı kaydet…", kk: "Басқаша сақтау…" },
  close: { ru: "Закрыть", en: "Close", tr: "Kapat", kk: "Жабу" },
});

/**
 * Keys are written as in `KeyboardEvent.code`, which names the place of a key and not the letter
 * that the current layout gives it.
 */
const newFile: Action = {
  name: "newFile",
  label: t("new"),
  icon: "newFile",
  keys: ["Mod+KeyN"],
  worksAnywhere: true,
  needsNoDocument: true,
  // The kind is read at the moment of the call, so the new file is of the same kind as the current
  // editor's.
  run: () => desktopActions.createFile(documentHost.kind),
};

const openFile: Action = {
  name: "openFile",
  label: t("open"),
  icon: "open",
  keys: ["Mod+KeyO"],
  worksAnywhere: true,
  needsNoDocument: true,
  run: () => desktopActions.openFile(),
};

const openMain: Action = {
  name: "openMain",
  label: t("recent"),
  icon: "home",
  needsNoDocument: true,
  run: () => desktopActions.openMain(),
};

const save: Action = {
  name: "save",
  label: t("save"),
  icon: "save",
  keys: ["Mod+KeyS"],
  worksAnywhere: true,
  tallyoPath: { Menu: ["Save", "File_save", "Click", "Menu"] },
  run: () => desktopActions.save(),
};

const saveAs: Action = {
  name: "saveAs",
  label: t("save_as"),
  icon: "saveAs",
  keys: ["Mod+Shift+KeyS"],
  worksAnywhere: true,
  tallyoPath: { Menu: ["Save", "File_save_as", "Click", "Menu"] },
  // A function, so that the check sees the current saving state and not that at loading.
  isEnabled: () => !documentHost.isSaving,
  run: () => desktopActions.saveAs(),
};

const closeWindow: Action = {
  name: "closeWindow",
  label: t("close"),
  icon: "close",
  keys: ["Mod+KeyW"],
  worksAnywhere: true,
  needsNoDocument: true,
  run: () => desktopActions.closeWindow(),
};

/** The file commands of every editor. */
export const fileFeature: Feature = {
  actions: [newFile, openFile, openMain, save, saveAs, closeWindow],
  menus: {
    file: [
      { order: 10, entries: [newFile, openFile, openMain] },
      { order: 20, entries: [save, saveAs] },
      { order: 90, entries: [closeWindow] },
    ],
  },
  toolbar: [{ order: 0, entries: [save] }],
  slots: {
    banners: [
      { order: 10, component: lazyComponent(() => import("../recovery/RecoveryNotices.tsx"), "RecoveryNotices") },
      {
        order: 20,
        // Evaluated when asked, because write access may not be known yet when this module loads.
        isShown: () => !documentHost.hasWriteAccess,
        component: lazyComponent(() => import("./ReadOnlyBanner.tsx"), "ReadOnlyBanner"),
      },
    ],
  },
};
