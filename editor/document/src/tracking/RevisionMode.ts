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
 * Lets commands track their changes while the document asks for that, and keeps previews of the changes from being
 * edited.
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

/** The switch is a part of the file: whoever opens it next has it too. Only the user turns it, and never an undo. */
export function setTracking(isOn: boolean): void {
  if (revisionMode.isTracking === isOn) return;
  const path = ["settings", "trackRevisions"];
  commandManager.changeForGood([TreeOp.Update, commandManager.document._id, path, toData(isOn || undefined)]);
}
