/*
 * Lays out the review panel: a summary with counts and actions above the list of cards from
 * reviewStore. The cards are what the current view shows, whereas the counts come from
 * revisionGroups and commentStore, so the two can differ.
 */
import { DropdownMenu, ToolbarButton, Typography } from "@zorvy/design-system";
import { ActionButton, CommentPanel, toMenuEntries, useObserved } from "@zorvy/editor-shared/controls";
import { observer } from "@zorvy/signals/react";
import { commentStore } from "../../comments/CommentStore.ts";
import { revisionGroups } from "../groups/RevisionGroups.ts";
import { t as reviewText } from "../messages.ts";
import { reviewKeyOf, reviewStore } from "../ReviewStore.ts";
import {
  acceptActions,
  displayModes,
  newComment,
  nextChange,
  previousChange,
  rejectActions,
} from "../reviewActions.ts";
import { t } from "./messages.ts";
import { ReviewCard } from "./ReviewCard.tsx";
import "./ReviewPanel.css";

/** The revisions and comments of the document, in document order. */
export const ReviewPanel = observer(() => {
  const { cards } = reviewStore;
  // Tells an empty document from a view that hides its changes: no cards but 3 groups gives the
  // "hidden" text. The function captures cards, so they must be in the dependencies.
  const hasHidden = useObserved(() => !cards.length && revisionGroups.groups.length > 0, [cards]);
  // Compared by key, so the cards find the current one without holding the item itself. It is
  // falsy while nothing is current.
  const currentKey = useObserved(() => reviewStore.current && reviewKeyOf(reviewStore.current), []);
  return (
    <CommentPanel
      label={reviewText("panel")}
      head={<Summary />}
      cards={cards}
      keyOf={reviewKeyOf}
      currentKey={currentKey}
      emptyText={t(hasHidden ? "hidden" : "empty")}
      newComment={newComment}
    >
      {(card) => <ReviewCard card={card} isCurrent={reviewKeyOf(card) === currentKey} />}
    </CommentPanel>
  );
});

const Summary = observer(() => {
  const [changes, comments] = useObserved(() => [revisionGroups.groups.length, commentStore.threads.length], []);
  // A count of 0 stays 0 and is filtered out below: 2 changes and no comments give the single span
  // "2 changes".
  const counts = [changes && t("changes", { count: changes }), comments && t("comments", { count: comments })];
  if (!changes && !comments) return null;
  return (
    <div className="zrv-review-summary">
      <Typography typography="body-sm-regular" color="secondary" testId="review-counts">
        {counts.filter(Boolean).map((count) => (
          <span key={count}>{count}</span>
        ))}
      </Typography>
      <ActionButton action={previousChange} place="Sidebar" />
      <ActionButton action={nextChange} place="Sidebar" />
      <DropdownMenu
        placement="bottom-end"
        trigger={<ToolbarButton icon="more" label={t("all_changes")} data-menu="allChanges" />}
        items={() => toMenuEntries([acceptActions.all, rejectActions.all, "-", displayModes], "Sidebar")}
      />
    </div>
  );
});
