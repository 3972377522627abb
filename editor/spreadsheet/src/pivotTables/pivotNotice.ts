import type { ToastOptions } from "@zorvy/design-system/core";
import { appStore, lazyComponent, openDialog, openWhenIdle, userSettingsStore } from "@zorvy/editor-shared";
import { Initable, service, when } from "@zorvy/signals";
import { commandManager } from "../editing/CommandManager.ts";
import { t } from "./messages.ts";

const dialog = lazyComponent(() => import("./PivotDialog.tsx"), "PivotDialog");

/**
 * Returns the options of the notice that a pivot table can't be changed. It has a button that opens the explanation.
 */
export function pivotToast(): Partial<ToastOptions> {
  return {
    id: "pivot-toast",
    feedback: "info",
    title: t("pivots"),
    actions: [{ text: t("more"), onClick: () => void openDialog(dialog, {}) }],
  };
}

/**
 * Explains the limitations of pivot tables when a workbook with pivot tables is opened, until the user turns that off.
 */
class PivotNotice extends Initable {
  override init(): void {
    super.init();
    const stop = when(
      () => appStore.isDocumentLoaded && userSettingsStore.isComplete,
      () => {
        const isHidden = userSettingsStore.getResourceSettings("hideReadOnlyModal") === "true";
        const hasPivots = !!commandManager.model.workbook.pivotCaches?.pivotCache.length;
        if (hasPivots && !isHidden && !appStore.isReadonly) void openWhenIdle(dialog, { canHide: true });
      },
    );
    this.onDestroy(stop);
  }
}

export const pivotNotice = service(PivotNotice);
