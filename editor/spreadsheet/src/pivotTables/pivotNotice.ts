import type { ToastOptions } from "@zorvy/design-system/core";
import { appStore, lazyComponent, openDialog, openUninvited, userSettingsStore } from "@zorvy/editor-shared";
import { Initable, service, when } from "@zorvy/signals";
import { commandManager } from "../editing/CommandManager.ts";
import { t } from "./messages.ts";

const dialog = lazyComponent(() => import("./PivotDialog.tsx"), "PivotDialog");

/** What is particular about the notice that a pivot table can't be changed: it leads to an explanation. */
export function pivotToast(): Partial<ToastOptions> {
  return {
    id: "pivot-toast",
    feedback: "info",
    title: t("pivots"),
    actions: [{ text: t("more"), onClick: () => void openDialog(dialog, {}) }],
  };
}

/**
 * Tells whoever opens a workbook with pivot tables what to expect of them, until he doesn't want to hear it any more.
 */
class PivotNotice extends Initable {
  override init(): void {
    super.init();
    const stop = when(
      () => appStore.isDocumentLoaded && userSettingsStore.isComplete,
      () => {
        const isHidden = userSettingsStore.getResourceSettings("hideReadOnlyModal") === "true";
        const hasPivots = !!commandManager.model.workbook.pivotCaches?.pivotCache.length;
        if (hasPivots && !isHidden && !appStore.isReadonly) void openUninvited(dialog, { canHide: true });
      },
    );
    this.onDestroy(stop);
  }
}

export const pivotNotice = service(PivotNotice);
