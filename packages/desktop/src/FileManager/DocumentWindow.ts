import type { EditorWindowChannels } from "@zorvy/desktop-ipc";
import type { OpenMetrics } from "../openMetrics/OpenMetrics.ts";
import type { SettingsManager } from "../SettingsManager/SettingsManager.ts";
import type { EditedDocumentOptions } from "../WindowManager/EditedDocument.ts";
import type { ZorvyDialog } from "../ZorvyDialog.ts";
import type { ConvertedDocument } from "./conversion/ConvertedDocument.ts";
import type { FileRecoveryController } from "./recovery/FileRecoveryController.ts";
import type { RecoveryPrompt } from "./recovery/RecoveryPrompt.ts";
import type { State } from "./State.ts";

/** An editor window and the objects that serve its document. Created by `FileManager`. */
export interface DocumentWindow {
  readonly options: EditedDocumentOptions;
  readonly settings: SettingsManager;
  readonly state: State;
  /** The document in its conversion worker. */
  readonly document: ConvertedDocument;
  /** The endpoints of the renderer. */
  readonly api: EditorWindowChannels;
  readonly dialog: ZorvyDialog;
  readonly metrics: OpenMetrics;
  readonly recovery: FileRecoveryController;
  readonly recoveryPrompt: RecoveryPrompt;
}
