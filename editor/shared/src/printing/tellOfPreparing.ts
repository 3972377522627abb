import { toastStore } from "@zorvy/design-system/core";
import { t } from "./messages.ts";

/**
 * Tells the user that a long document takes a while. The notice goes when the dialog takes the focus, or when the
 * returned function is called.
 */
export function tellOfPreparing(): () => void {
  const id = toastStore.create({ feedback: "info", title: t("preparing"), timeout: Infinity });
  const end = () => {
    window.removeEventListener("blur", end);
    toastStore.close(id);
  };
  window.addEventListener("blur", end);
  return end;
}
