/*
 * Turns the outcome of a replacement into a toast. All notices share one id: a success is skipped
 * while a toast with this id exists, whereas a failure is passed on regardless.
 */
import { toastStore } from "@zorvy/design-system/core";
import type { ReplaceOutcome } from "@zorvy/sheet-operations";
import { t } from "./messages.ts";

const TOAST = { id: "toast-find-and-replace", hasClose: true, timeout: 3000 } as const;

const failures = {
  formula: "error_formula_message",
  protected: "error_protected_sheet_message",
  mixed: "error_mixed_message",
} as const;

/** Shows a notice with the number of changed and locked cells, or with the reason why no cell was changed. */
export function showReplaceResult(
  { countUpdate: count, sheetsUpdate, skipped, lockedCount }: ReplaceOutcome,
  isOfFile: boolean,
): void {
  if (!count) {
    // The message about a protected sheet already says that nothing can be replaced, so it has no
    // title.
    const title = skipped === "protected" ? undefined : t("error_title");
    toastStore.create({
      ...TOAST,
      feedback: "danger",
      title,
      children: t(skipped ? failures[skipped] : "error_message"),
    });
  } else if (!toastStore.has(TOAST.id)) {
    const message = isOfFile
      ? t("success_message_all_sheet", { count, sheetsCount: sheetsUpdate })
      : t("success_message_sheet", { count });
    // With one changed and one locked cell, both sentences are shown. Zero locked cells add
    // nothing.
    const children = lockedCount ? `${message} ${t("locked_message", { count: lockedCount })}` : message;
    toastStore.create({ ...TOAST, feedback: "info", title: t("success_title"), children });
  }
}
