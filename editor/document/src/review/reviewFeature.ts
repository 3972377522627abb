/*
 * Plugs reviewing into the editor by declaring where its actions and controls appear and which
 * services belong to it. The same action objects serve the menus, toolbar and context menu, so
 * their enablement and labels agree everywhere. Accepting or rejecting is offered in the context
 * menu only where isAtChange finds something to resolve, and commenting only where a new comment
 * is enabled.
 */
import { type Feature, lazyComponent } from "@zorvy/editor-shared";
import { commentStore } from "../comments/CommentStore.ts";
import { fileStore } from "../FileStore.ts";
import { revisionMode } from "../tracking/RevisionMode.ts";
import { commentHighlightLayer } from "./layers/CommentHighlightLayer.ts";
import { revisionLayers } from "./layers/RevisionLayers.ts";
import { reviewStore } from "./ReviewStore.ts";
import {
  acceptActions,
  displayModes,
  isAtChange,
  newComment,
  nextChange,
  previousChange,
  rejectActions,
  setDisplayMode,
  showReviewPanel,
  trackChanges,
} from "./reviewActions.ts";

/**
 * A function rather than a direct import, so the module loads only when one of the three controls
 * below is needed. They share it, and it is evaluated once.
 */
const controls = () => import("./ReviewControls.tsx");

/** Revisions and comments. */
export const reviewFeature: Feature = {
  actions: [
    trackChanges,
    setDisplayMode,
    previousChange,
    nextChange,
    ...Object.values(acceptActions),
    ...Object.values(rejectActions),
    newComment,
    showReviewPanel,
  ],
  menus: {
    insert: [{ order: 10, entries: [newComment] }],
    review: [
      { order: 10, entries: [trackChanges, displayModes] },
      { order: 20, entries: [previousChange, nextChange] },
      { order: 30, entries: [acceptActions.here, rejectActions.here, "-", acceptActions.all, rejectActions.all] },
      { order: 40, entries: [newComment, showReviewPanel] },
    ],
  },
  toolbar: [
    { order: 90, entries: [newComment] },
    { order: 90, entries: [trackChanges, previousChange, nextChange, acceptActions.here, rejectActions.here] },
  ],
  contextMenu: [
    { order: 30, isShown: isAtChange, entries: [acceptActions.here, rejectActions.here] },
    { order: 40, isShown: newComment.isEnabled, entries: [newComment] },
  ],
  slots: {
    headerRight: [{ order: 10, component: lazyComponent(controls, "PanelButton") }],
    statusLeft: [{ order: 50, component: lazyComponent(controls, "TrackingState") }],
    banners: [
      {
        order: 50,
        // Without an open document the chain gives undefined, and the comparison turns that into
        // false, so no banner is shown.
        isShown: () => fileStore.document?.revisions.isPreviewMode === true,
        component: lazyComponent(controls, "PreviewBanner"),
      },
    ],
  },
  services: [revisionMode, commentStore, reviewStore, revisionLayers, commentHighlightLayer],
};
