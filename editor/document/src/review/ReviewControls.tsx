import { actionTable } from "@zorvy/editor-shared";
import { ActionButton, AlertView, useObserved } from "@zorvy/editor-shared/controls";
import { observer } from "@zorvy/signals/react";
import { RevisionDisplayMode } from "@zorvy/zizove";
import { commentStore } from "../comments/CommentStore.ts";
import { fileStore } from "../FileStore.ts";
import { revisionMode } from "../tracking/RevisionMode.ts";
import { revisionGroups } from "./groups/RevisionGroups.ts";
import { t } from "./messages.ts";
import { setDisplayMode, showReviewPanel, trackChanges } from "./reviewActions.ts";
// Who asks for a new comment types on at once. While the panel was loading, the keys would go into the document.
import "./panel/ReviewPanel.tsx";

/** In the header: opens the panel, and says how much waits there. */
export const PanelButton = observer(() => {
  const count = useObserved(
    () => revisionGroups.groups.length + commentStore.threads.filter(({ done }) => !done).length,
    [],
  );
  return (
    <ActionButton action={showReviewPanel} place="Header" label={count ? `${t("panel")}: ${count}` : t("panel")}>
      {count ? String(count) : undefined}
    </ActionButton>
  );
});

/** In the status bar, where it is seen however narrow the window is. */
export const TrackingState = observer(() => {
  const state = t(revisionMode.isTracking ? "tracking_on" : "tracking_off");
  return (
    <ActionButton action={trackChanges} place="Footer" label={state} testId="tracking-state">
      {state}
    </ActionButton>
  );
});

/** Says that the document doesn't show as it is, and leads back. */
export const PreviewBanner = observer(() => (
  <AlertView
    tone="info"
    title={t(`mode_${fileStore.document!.revisions.mode}`)}
    actions={[
      {
        text: t("show_changes"),
        onClick: () => actionTable.run(setDisplayMode, "Popup", RevisionDisplayMode.AllMarkup),
      },
    ]}
  />
));
