import { toastStore } from "@zorvy/design-system/core";
import { t } from "./messages.ts";

/**
 * Shows a notice while a long document is prepared for printing. It is removed when the print dialog takes the focus,
 * or by the returned function.
 */
export function showPreparingNotice(): () => void {
  const id = toastStore.create({ feedback: "info", title: t("preparing"), timeout: Infinity });
  const end = () => {
    window.removeEventListener("blur", end);
    toastStore.close(id);
  };
  window.addEventListener("blur", end);
  return end;
}
