import { restartDocumentEditor } from "@zorvy/document-editor";
import { frameStore } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { DraftFrameStore } from "../drafts/DraftFrameStore.ts";
import { DraftModeService, draftModeService } from "../drafts/DraftModeService.ts";
import { useDocumentSession } from "./profiles.ts";

class DocumentDrafts extends DraftModeService {
  protected override openEditor(): void {
    restartDocumentEditor(useDocumentSession);
  }
}

/** Lets users write in the text documents that they view. No service may be in use yet. */
export function offerDrafts(): void {
  service.override(frameStore, DraftFrameStore);
  service.override(draftModeService, DocumentDrafts);
}
