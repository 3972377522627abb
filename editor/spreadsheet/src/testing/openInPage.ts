import { AppLoadingState, appStore } from "@zorvy/editor-shared";
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { service } from "@zorvy/signals";
import { openWorkbook, type WorkbookFixture } from "@zorvy/workbook/testing";
import { commandManager } from "../editing/CommandManager.ts";
import { scrollStore } from "../grid/ScrollStore.ts";

/** Opens a workbook as the page does, and shows it in this size. The widths of its texts are those of real fonts. */
export async function openInPage(fixture: WorkbookFixture, size?: typeof scrollStore.size): Promise<void> {
  service.override(fontRuler, FileRuler);
  commandManager.load(await openWorkbook(fixture));
  appStore.appLoadingState = AppLoadingState.Complete;
  if (size) scrollStore.size = size;
}
