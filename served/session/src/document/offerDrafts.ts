import { toastStore } from "@zorvy/design-system/core";
import { restartDocumentEditor } from "@zorvy/document-editor";
import { applySelectionInstruction, currentSelection } from "@zorvy/document-editor/editing";
import { commentStore, showUnsentComment } from "@zorvy/document-editor/view";
import { documentHost, frameStore, localSession } from "@zorvy/editor-shared";
import { createMessages } from "@zorvy/i18n";
import { service, when } from "@zorvy/signals";
import { DraftFrameStore } from "../drafts/DraftFrameStore.ts";
import { DraftModeService, draftModeService } from "../drafts/DraftModeService.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";
import { parseLaunchSettings } from "../viewer/parseLaunchSettings.ts";
import { ViewerHost } from "../viewer/ViewerHost.ts";
import { setUpDocumentSession } from "./profiles.ts";

const { t } = createMessages({
  unsent: {
    ru: "Сначала отправьте или удалите начатый комментарий",
    en: "First send or delete the comment that you have started",
    tr: "Önce başladığınız yorumu gönderin veya silin",
    kk: "Алдымен бастаған пікіріңізді жіберіңіз немесе жойыңыз",
  },
});

class DocumentDrafts extends DraftModeService {
  /** Saving restarts all services, which would discard a comment that is still being written. */
  override async save(): Promise<void> {
    if (!commentStore.unsentKeys.length) return super.save();
    toastStore.create({ id: "unsent-comment", feedback: "warning", title: t("unsent") });
    showUnsentComment();
  }

  protected override requestSwitch(url: string): Promise<unknown> {
    return documentHost.as(ViewerHost).requester.switch(url, parseLaunchSettings().resourceType);
  }

  /** The copy has the same nodes as the draft, so the selection can be restored. */
  protected override openEditor(): void {
    const [op, , ranges] = currentSelection();
    restartDocumentEditor(setUpDocumentSession);
    when(
      () => sessionAppStore.isDocumentLoaded,
      () => applySelectionInstruction([op, localSession.userId, ranges]),
    );
  }
}

/** Lets users edit text documents that are open in the viewer. Call it before any service is used. */
export function offerDrafts(): void {
  service.override(frameStore, DraftFrameStore);
  service.override(draftModeService, DocumentDrafts);
}
