import { openEventService } from "@zorvy/editor-shared";
import { Initable, service } from "@zorvy/signals";
import { fileStore } from "../FileStore.ts";

/** Counts opened documents with content that can't be edited. Must be instantiated after the document was loaded. */
export class UnsupportedContentMetric extends Initable {
  override init(): void {
    super.init();
    if (!fileStore.hasUnsupportedNodes) return;
    openEventService.count("Unsupported", "Unsupported", "Popup", "App_action");
  }
}

export const unsupportedContentMetric = service(UnsupportedContentMetric);
