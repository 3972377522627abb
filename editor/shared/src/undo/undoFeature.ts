/*
 * Connects a command manager to the user interface. The same two action objects serve the
 * shortcuts, the Edit menu and the toolbar, so all of them share one enabled state and one way of
 * running. Both actions wait for pending edits before they reach the command manager, while a
 * separate service listens for its failures.
 */
import { toastStore } from "@zorvy/design-system/core";
import { createMessages } from "@zorvy/i18n";
import { Initable, service } from "@zorvy/signals";
import type { Action } from "../actions/Action.ts";
import { pendingEdits } from "../actions/PendingEdits.ts";
import type { Feature } from "../Feature.ts";
import type { CommandHistory } from "./CommandHistory.ts";

const { t } = createMessages({
  undo: { ru: "Отменить", en: "Undo", tr: "Geri al", kk: "Болдырмау" },
  redo: { ru: "Повторить", en: "Redo", tr: "Yinele", kk: "Қайталау" },
  failed: {
    ru: "Не удалось внести изменение",
    en: "Couldn’t make the change",
    tr: "Değişiklik yapılamadı",
    kk: "Өзгерісті енгізу мүмкін болмады",
  },
  unchanged: {
    ru: "Документ остался прежним.",
    en: "The document is as it was.",
    tr: "Belge olduğu gibi kaldı.",
    kk: "Құжат бұрынғы қалпында қалды.",
  },
});

/** Undo and redo, and a notice for failed changes. */
export function undoFeature(commands: CommandHistory): Feature {
  const undo: Action = {
    name: "undo",
    label: t("undo"),
    icon: "undo",
    keys: ["Mod+KeyZ"],
    repeats: true,
    worksAnywhere: "outsideFields",
    edits: true,
    // Reads the property on each call instead of copying it once, because the history changes with
    // every edit.
    isEnabled: () => commands.canUndo,
    // Waits for pending edits, because a paste that is applied after the undo would clear the redo history.
    run: () => pendingEdits.runAfter(() => commands.undo()),
  };

  const redo: Action = {
    name: "redo",
    label: t("redo"),
    icon: "redo",
    keys: ["Mod+KeyY", "Mod+Shift+KeyZ"],
    repeats: true,
    worksAnywhere: "outsideFields",
    edits: true,
    isEnabled: () => commands.canRedo,
    // Waits like undo, so that an edit requested earlier is applied before the redo and not after
    // it.
    run: () => pendingEdits.runAfter(() => commands.redo()),
  };

  class FailureNotice extends Initable {
    override init(): void {
      super.init();
      // The event promises that the document is unchanged, which is what the second text of the
      // notice tells the user.
      commands.emitter.subscribe("failure", () => {
        toastStore.create({ id: "command-failed", feedback: "danger", title: t("failed"), children: t("unchanged") });
      });
    }
  }

  return {
    actions: [undo, redo],
    menus: { edit: [{ order: 10, entries: [undo, redo] }] },
    toolbar: [{ order: 10, entries: [undo, redo] }],
    services: [service(FailureNotice)],
  };
}
