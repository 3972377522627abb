/*
 * Gives the viewer's frame one action that saves a draft as a copy. The shortcut, the file menu
 * and the toolbar share this action, which hands over to `draftModeService.save()`. It is enabled
 * only in draft mode and while the copy switch doesn't block input, so a running save can't be
 * started twice from here.
 */
import type { Action, Feature } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import { ServedFrameStore } from "../page/ServedFrameStore.ts";
import { saveCopySwitch } from "../session/SaveCopySwitch.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { draftModeService } from "./DraftModeService.ts";

const { t } = createMessages({
  save: { ru: "Сохранить копию", en: "Save a copy", tr: "Kopyasını kaydet", kk: "Көшірмесін сақтау" },
});

const saveDraft: Action = {
  name: "saveDraft",
  label: t("save"),
  icon: "save",
  keys: ["Mod+KeyS"],
  worksAnywhere: true,
  isEnabled: () => sessionAppStore.isDraftMode && !saveCopySwitch.isInputBlocked,
  run: () => draftModeService.save(),
};

const draftsFeature: Feature = {
  actions: [saveDraft],
  menus: { file: [{ order: 20, entries: [saveDraft] }] },
  toolbar: [{ order: 0, entries: [saveDraft] }],
  services: [draftModeService],
};

/** The frame around a document in the viewer that the user can edit as a draft. */
export class DraftFrameStore extends ServedFrameStore {
  override start(features: readonly Feature[]): void {
    // The draft feature comes first, and the caller's readonly array stays unchanged.
    super.start([draftsFeature, ...features]);
  }
}
