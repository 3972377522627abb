import { appStore } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import { Initable, service } from "@zorvy/signals";
import { commandManager } from "../editing/CommandManager.ts";
import { trackingSwitch } from "../editing/TrackingSwitch.ts";
import { fileStore } from "../FileStore.ts";
import { TreeOp } from "../instructions/Instruction.ts";
import { toData } from "../instructions/snapshots.ts";
import { RevisionCommands } from "./RevisionCommands.ts";

const { t } = createMessages({
  preview: {
    ru: "Это только просмотр исправлений. Чтобы править, включите показ всех исправлений.",
    en: "This is only a preview of the changes. To edit, show all changes again.",
    tr: "Bu yalnızca değişikliklerin önizlemesidir. Düzenlemek için tüm değişiklikleri yeniden gösterin.",
    kk: "Бұл — түзетулерді алдын ала қарау ғана. Өңдеу үшін барлық түзетулерді қайта көрсетіңіз.",
  },
});

/**
 * Enables change tracking for commands if the document's setting is on, and makes previews of the revisions read-only.
 */
export class RevisionMode extends Initable {
  override init(): void {
    super.init();
    trackingSwitch.revisionLayer = new RevisionCommands(trackingSwitch.plain);
    const isPreview = () => fileStore.document?.revisions.isEditable === false;
    this.onDestroy(appStore.registerReadonlyDependency("revision-preview", isPreview, t("preview")));
  }

  get isTracking(): boolean {
    return fileStore.document?.settings.trackRevisions === true;
  }
}

export const revisionMode = service(RevisionMode);

/** Turns change tracking on or off. The setting is stored in the file. Undo doesn't affect it. */
export function setTracking(isOn: boolean): void {
  if (revisionMode.isTracking === isOn) return;
  const path = ["settings", "trackRevisions"];
  commandManager.changeSetting([TreeOp.Update, commandManager.document._id, path, toData(isOn || undefined)]);
}
