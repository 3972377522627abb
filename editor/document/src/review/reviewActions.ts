/*
 * Turns tracked changes and comments into actions that menus, toolbars and keys can share. The
 * actions hold no state of their own: enablement, labels and check marks are read on demand from
 * the selection, the revision groups, the review store and the open document. Running one hands
 * the work to the resolve commands or a store. Accept and reject come from one factory, so both
 * decisions follow the same rules.
 */
import { activeHeaderFooter } from "@zorvy/core";
import {
  type Action,
  actionChoice,
  createPanelAction,
  lazyComponent,
  type SidebarData,
  type Submenu,
  sidebarStore,
} from "@zorvy/editor-shared";
import { commentText } from "@zorvy/editor-shared/comments";
import { isInReadOnlyText, RevisionDisplayMode, trackWholeDocument } from "@zorvy/zizove";
import { commentStore } from "../comments/CommentStore.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { keepReadingPosition } from "../selection/screen/keepReadingPosition.ts";
import type { ReviewDecision } from "../tracking/ReviewDecision.ts";
import { revisionMode, setTracking } from "../tracking/RevisionMode.ts";
import { hasRevisions } from "../tracking/resolveRevisions.ts";
import type { RevisionGroup } from "./groups/RevisionGroup.ts";
import { revisionGroups } from "./groups/RevisionGroups.ts";
import { t } from "./messages.ts";
import { reviewStore } from "./ReviewStore.ts";
import { resolveAll, resolveGroup, resolveSelection, selectedRevisions } from "./resolveCommands.ts";

const panel: SidebarData = {
  id: "review-panel",
  title: t("panel"),
  isBare: true,
  component: lazyComponent(() => import("./panel/ReviewPanel.tsx"), "ReviewPanel"),
};

/**
 * Counts groups, not single revisions. Revisions in equations and field codes have no cards, so
 * the actions for the whole document ask hasRevisions instead.
 */
const hasChanges = () => revisionGroups.groups.length > 0;
const isSelecting = () => editorSelection.kind !== "caret";

export const showReviewPanel = createPanelAction(panel, { name: "showReviewPanel", icon: "comment" });

export const trackChanges: Action = {
  name: "trackChanges",
  label: t("track"),
  icon: "trackChanges",
  keys: ["Mod+Shift+KeyE"],
  edits: true,
  isActive: () => revisionMode.isTracking,
  run: () => setTracking(!revisionMode.isTracking),
};

export const setDisplayMode: Action<RevisionDisplayMode> = {
  name: "revisionDisplay",
  run(mode) {
    // Comes before the mode is set, while the text still stands as the reader sees it; showing or
    // hiding revisions can move it.
    keepReadingPosition();
    commandManager.document.revisions.mode = mode;
  },
};

export const displayModes: Submenu = {
  name: "revisionDisplay",
  label: t("display"),
  icon: "view",
  // Built on each call, so that the selected entry follows the document's current mode. The enum
  // value is also the end of the message key.
  entries: () =>
    Object.values(RevisionDisplayMode).map((mode) =>
      actionChoice(setDisplayMode, mode, {
        label: t(`mode_${mode}`),
        isSelected: mode === commandManager.document.revisions.mode,
      }),
    ),
};

function stepAction(name: "previous" | "next"): Action {
  return {
    name: `${name}Change`,
    label: t(name),
    icon: name === "next" ? "chevronDown" : "chevronUp",
    // Stepping needs a group to go to and a mode that shows markup.
    isEnabled: () => hasChanges() && commandManager.document.revisions.showsMarkup,
    run: () => reviewStore.step(name === "next" ? 1 : -1),
  };
}

export const previousChange = stepAction("previous");
export const nextChange = stepAction("next");

/** Whether there is a revision in the selection or at the caret that can be resolved. */
export function isAtChange(): boolean {
  const { ranges } = editorSelection;
  // A selection is judged by its own ranges, not by the current group. Taking one result from the
  // iterator is enough to know whether there is any.
  if (isSelecting())
    return hasChanges() && trackWholeDocument(commandManager.document, () => !selectedRevisions(ranges).next().done);
  const group = reviewStore.currentGroup;
  return group !== undefined && !isInReadOnlyText(group.node);
}

/** Resolves a revision group and goes to the next one. */
function resolveAndStep(group: RevisionGroup, decision: ReviewDecision): void {
  resolveGroup(group, decision);
  reviewStore.step(1);
}

/**
 * Makes three actions for a decision. For "accept" they are named acceptChange, acceptCard and
 * acceptAllChanges.
 */
function createResolveActions(decision: ReviewDecision) {
  const common = { label: t(decision), icon: decision === "accept" ? "accept" : "close", edits: true } as const;
  const here: Action = {
    ...common,
    name: `${decision}Change`,
    // Stands after the spread to replace the fixed label. With "accept" the key is
    // "accept_selected" for a selection and "accept" at a caret.
    label: () => t(isSelecting() ? `${decision}_selected` : decision),
    isEnabled: isAtChange,
    // The assertion relies on isEnabled: at a caret, isAtChange is false without a current group.
    run: () => (isSelecting() ? resolveSelection(decision) : resolveAndStep(reviewStore.currentGroup!, decision)),
  };
  // Resolves the group it is given, wherever the selection is, and doesn't step to the next one.
  const card: Action<RevisionGroup> = {
    ...common,
    name: `${decision}Card`,
    run: (group) => resolveGroup(group, decision),
  };
  // Also enabled without any cards, because revisions in equations and field codes have none.
  const all: Action = {
    name: `${decision}AllChanges`,
    label: t(`${decision}_all`),
    icon: decision === "accept" ? "acceptAll" : "rejectAll",
    edits: true,
    isEnabled: hasRevisions,
    run: () => resolveAll(decision),
  };
  // The review feature registers every value of this object, so an action added here is registered
  // without a change there.
  return { here, card, all };
}

export const acceptActions = createResolveActions("accept");
export const rejectActions = createResolveActions("reject");

export const newComment: Action = {
  name: "newComment",
  label: commentText("new_comment"),
  icon: "addComment",
  keys: ["Mod+Alt+KeyM"],
  edits: true,
  // Files only support comments in the body.
  isEnabled: () => !activeHeaderFooter.isActive,
  run() {
    reviewStore.choose(commentStore.addDraft());
    return sidebarStore.show(panel);
  },
};

/** Opens the panel at the first unsent comment. */
export function showUnsentComment(): void {
  // Other display modes have no cards for revisions.
  if (!reviewStore.firstUnsent) commandManager.document.revisions.mode = RevisionDisplayMode.AllMarkup;
  // Read again, because switching to all markup may have brought a card. If there is still none,
  // the panel opens without going anywhere.
  const card = reviewStore.firstUnsent;
  if (card) reviewStore.goTo(card);
  sidebarStore.show(panel);
}
