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
// These components aren't loaded lazily: after adding a comment users type at once, and until the panel was loaded
// their text would go into the document.
import "./panel/ReviewPanel.tsx";

/** The button that opens the panel, in the header, with the number of open items. */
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

/** The tracking switch in the status bar, which is visible at any window width. */
export const TrackingState = observer(() => {
  const state = t(revisionMode.isTracking ? "tracking_on" : "tracking_off");
  return (
    <ActionButton action={trackChanges} place="Footer" label={state} testId="tracking-state">
      {state}
    </ActionButton>
  );
});

/** Displayed while the document is shown without markup, with a button that shows it again. */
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
