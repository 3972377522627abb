import { AppLoadingState, appStore } from "@zorvy/editor-shared";
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { service } from "@zorvy/signals";
import { openWorkbook, type WorkbookFixture } from "@zorvy/workbook/testing";
import { commandManager } from "../editing/CommandManager.ts";
import { scrollStore } from "../grid/ScrollStore.ts";

/** Opens a workbook like the renderer does, in a grid of the given size. Text is measured with real fonts. */
export async function openInPage(fixture: WorkbookFixture, size?: typeof scrollStore.size): Promise<void> {
  service.override(fontRuler, FileRuler);
  commandManager.load(await openWorkbook(fixture));
  appStore.appLoadingState = AppLoadingState.Complete;
  if (size) scrollStore.size = size;
}
