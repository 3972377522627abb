import { restartDocumentEditor } from "@zorvy/document-editor";
import { applySelectionInstruction, currentSelection } from "@zorvy/document-editor/editing";
import { frameStore, localSession } from "@zorvy/editor-shared";
import { service, when } from "@zorvy/signals";
import { DraftFrameStore } from "../drafts/DraftFrameStore.ts";
import { DraftModeService, draftModeService } from "../drafts/DraftModeService.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { useDocumentSession } from "./profiles.ts";

class DocumentDrafts extends DraftModeService {
  /** The copy has the nodes of the draft, so the user goes on at the same place. */
  protected override openEditor(): void {
    const [op, , ranges] = currentSelection();
    restartDocumentEditor(useDocumentSession);
    when(
      () => sessionAppStore.isDocumentLoaded,
      () => applySelectionInstruction([op, localSession.userId, ranges]),
    );
  }
}

/** Lets users write in the text documents that they view. No service may be in use yet. */
export function offerDrafts(): void {
  service.override(frameStore, DraftFrameStore);
  service.override(draftModeService, DocumentDrafts);
}
