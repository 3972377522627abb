/*
 * Connects AI formulas to the editor: commands, keys, menus, background services and overlays are
 * returned as one feature. The commands keep no state. Their conditions and handlers read the
 * selection, prompt and highlight stores when called, so toolbar and context menu follow the same
 * rules.
 */
import { toastStore } from "@zorvy/design-system/core";
import { type Action, type Feature, lazyComponent } from "@zorvy/editor-shared";
import { ensureCopyAllowed } from "@zorvy/editor-shared/clipboard";
import { aiHighlight } from "./AiHighlight.ts";
import { aiPromptStore } from "./AiPromptStore.ts";
import { aiSelectionStore } from "./AiSelectionStore.ts";
import { currentAiCells } from "./currentAiCells.ts";
import { loadingStripes } from "./LoadingStripes.ts";
import { t } from "./messages.ts";

/**
 * Carries `edits` because new answers change cells, which copying or rating an answer doesn't.
 */
export const runAiFormulasAgain: Action = {
  name: "RunAiAgain",
  label: t("run_again"),
  icon: "refresh",
  edits: true,
  isEnabled: () => aiSelectionStore.canAskAgain,
  run: () => aiSelectionStore.runAgain(),
};

export const cancelAiRequests: Action = {
  name: "CancelAi",
  label: t("cancel"),
  icon: "close",
  isEnabled: () => aiSelectionStore.isLoading,
  run: () => aiSelectionStore.cancel(),
};

export const copyAiAnswer: Action = {
  name: "CopyAiAnswer",
  label: t("copy"),
  icon: "copy",
  isEnabled: () => aiSelectionStore.answer !== undefined,
  // The `!` relies on `isEnabled`, which requires an answer. If copying isn't allowed, the
  // clipboard stays untouched.
  run: () => (ensureCopyAllowed() ? navigator.clipboard.writeText(aiSelectionStore.answer!.text) : undefined),
};

const highlight: Action = {
  name: "HighlightAiCells",
  label: t("highlight"),
  isActive: () => aiHighlight.isOn,
  run: () => aiHighlight.toggle(),
};

/**
 * Builds both rating commands. Rating needs an answer with an id, whereas copying works for an
 * answer without one.
 */
const rating = (name: string, isLiked: boolean): Action => ({
  name,
  label: t(isLiked ? "like" : "dislike"),
  icon: isLiked ? "like" : "dislike",
  isEnabled: () => aiSelectionStore.answer?.id !== undefined,
  run: async () => {
    const isRated = await aiSelectionStore.rate(isLiked);
    const [feedback, title] = isRated
      ? (["success", t("like_success")] as const)
      : (["danger", t("like_error")] as const);
    // Both notices time out after 3 seconds; only the one about a failure also gets a close
    // button.
    toastStore.create({ id: "ai-rating", feedback, title, timeout: 3000, hasClose: !isRated });
  },
});

export const likeAiAnswer = rating("LikeAiAnswer", true);
export const dislikeAiAnswer = rating("DislikeAiAnswer", false);

/** The keys of the AI suggestion, which take precedence over those of the cell editor. */
const promptKeys: readonly Action[] = [
  {
    name: "CompleteAiFormula",
    keys: ["Tab"],
    // Outside an open prompt this is false, which leaves Tab to the cell editor. Escape below
    // works the same way.
    isEnabled: () => aiPromptStore.isOpen,
    run: () => aiPromptStore.complete("Tab"),
  },
  { name: "CloseAiPrompt", keys: ["Escape"], isEnabled: () => aiPromptStore.isOpen, run: () => aiPromptStore.close() },
];

/**
 * AI formulas in cells. `hasCard` tells whether a card is open next to the active cell; it replaces the toolbar,
 * because the card of an error also offers to run the formula again.
 */
export function aiCellsFeature(hasCard: () => boolean): Feature {
  return {
    actions: [
      ...promptKeys,
      runAiFormulasAgain,
      cancelAiRequests,
      copyAiAnswer,
      likeAiAnswer,
      dislikeAiAnswer,
      highlight,
    ],
    menus: { view: [{ order: 60, isShown: () => !!currentAiCells.store, entries: [highlight] }] },
    contextMenu: [
      {
        order: 15,
        // Wider than the toolbar's condition: the commands stay reachable here while a card hides
        // the toolbar.
        isShown: () => aiSelectionStore.cells.length > 0,
        entries: [runAiFormulasAgain, cancelAiRequests, copyAiAnswer, likeAiAnswer, dislikeAiAnswer],
      },
    ],
    services: [loadingStripes, aiHighlight],
    slots: {
      overPages: [
        {
          order: 30,
          // `hasCard` is called within the condition, not once at setup, so the toolbar can give
          // way when a card opens and return later.
          isShown: () => aiSelectionStore.needsToolbar && !hasCard(),
          component: lazyComponent(() => import("./AiToolbar.tsx"), "AiToolbar"),
        },
        {
          order: 40,
          isShown: () => aiPromptStore.isOpen,
          component: lazyComponent(() => import("./AiPrompt.tsx"), "AiPrompt"),
        },
      ],
    },
  };
}
