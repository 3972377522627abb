import { appStore, openEventService } from "@zorvy/editor-shared";
import { Initable, service, when } from "@zorvy/signals";
import { commandManager } from "../editing/CommandManager.ts";

/**
 * Counts the opened workbooks with content that can't be edited here. Workbooks with pivot tables are excluded, because
 * they show a notice.
 */
export class UnsupportedContentMetric extends Initable {
  override init(): void {
    super.init();
    const stop = when(
      () => appStore.isDocumentLoaded,
      () => {
        const { workbook, unsupported_ } = commandManager.model;
        if (workbook.pivotCaches?.pivotCache.length || !unsupported_.hasUnsupported) return;
        openEventService.count("Unsupported", "Unsupported", "Popup", "App_action");
      },
    );
    this.onDestroy(stop);
  }
}

export const unsupportedContentMetric = service(UnsupportedContentMetric);
