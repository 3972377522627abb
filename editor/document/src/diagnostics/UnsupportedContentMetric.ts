import { openEventService } from "@zorvy/editor-shared";
import { Initable, service } from "@zorvy/signals";
import { fileStore } from "../FileStore.ts";

/** Counts the opened documents that have something which can't be edited here. It starts when the document is there. */
export class UnsupportedContentMetric extends Initable {
  override init(): void {
    super.init();
    if (!fileStore.hasUnsupportedNodes) return;
    openEventService.count("Unsupported", "Unsupported", "Popup", "App_action");
  }
}

export const unsupportedContentMetric = service(UnsupportedContentMetric);
