/*
 * Builds the commands for copying the file to the cloud drive and for opening the viewer, and puts
 * them into the file menu. All three share one pending flag: whichever runs sets it first, and
 * while it is set none of them is enabled. The copy commands leave the work to `saveCopy` and show
 * its result if there is one, while the viewer command redirects through the host.
 */
import type { Action, Feature } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import { logger, observable } from "@zorvy/signals";
import { servedHost } from "../host/ServedHost.ts";
import { saveCopySwitch } from "../session/SaveCopySwitch.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { appSettings } from "../settings/AppSettings.ts";
import { staticSettingsStore } from "../settings/StaticSettingsStore.ts";
import { redirectToPagora } from "./redirectToPagora.ts";
import { saveCopy, showCopyResult } from "./saveCopy.ts";

const { t } = createMessages({
  save_copy: {
    ru: "Сохранить копию на Stowly",
    en: "Save a copy to Lumoko Stowly",
    tr: "Kopyasını Lumoko Stowly’ye kaydet",
    kk: "Көшірмесін Stowly-ге сақтау",
  },
  save_copy_and_open: {
    ru: "Сохранить копию на Stowly и открыть её",
    en: "Save a copy to Lumoko Stowly and open it",
    tr: "Kopyasını Lumoko Stowly’ye kaydet ve aç",
    kk: "Көшірмесін Stowly-ге сақтап, ашу",
  },
  open_viewer: {
    ru: "Открыть в просмотрщике",
    en: "Open in the viewer",
    tr: "Görüntüleyicide aç",
    kk: "Қарау құралында ашу",
  },
});

/** Disables the commands while a copy is being saved, since a second click would create a second file. */
const isPending = observable.box(false);

/**
 * A missing `createCopyEnabled` counts as permission; only `false` forbids copying.
 */
const canCopy = () =>
  !isPending.get() &&
  !sessionAppStore.isOffline &&
  !sessionAppStore.isDraftMode &&
  !saveCopySwitch.isInputBlocked &&
  servedHost.isCopyAllowed &&
  staticSettingsStore.values.createCopyEnabled !== false;

async function saveAndTell(isOpened: boolean): Promise<void> {
  // Set before the first `await`, so the commands are already disabled when `run` returns its
  // promise.
  isPending.set(true);
  const copy = await saveCopy("stowlyErrorTitle", isOpened);
  isPending.set(false);
  if (copy) showCopyResult(copy);
}

const saveCopyAction: Action = {
  name: "saveCopy",
  label: t("save_copy"),
  icon: "saveAs",
  isEnabled: canCopy,
  run: () => saveAndTell(false),
};

const saveCopyAndOpen: Action = {
  name: "saveCopyAndOpen",
  label: t("save_copy_and_open"),
  isEnabled: canCopy,
  run: () => saveAndTell(true),
};

const openViewer: Action = {
  name: "openViewer",
  label: t("open_viewer"),
  // Needs no permission to copy, but waits for a running save, because a successful redirect
  // closes the page.
  isEnabled: () => !isPending.get() && !sessionAppStore.isOffline,
  async run() {
    isPending.set(true);
    try {
      // If this succeeds, the web page is closed.
      await redirectToPagora();
    } catch (error) {
      logger.warn("The host doesn't open the viewer", "service", { error });
      // Reset only on failure. After a success the commands stay disabled until the page is gone.
      isPending.set(false);
    }
  },
};

/** Lets the user save a copy in the cloud drive or switch to the viewer, both through the host. */
export const saveCopyFeature: Feature = {
  actions: [saveCopyAction, saveCopyAndOpen, openViewer],
  menus: {
    file: [
      { order: 20, entries: [saveCopyAction, saveCopyAndOpen] },
      { order: 25, isShown: () => appSettings().profile === "web", entries: [openViewer] },
    ],
  },
};
