/*
 * Opens or copies the address of a link, and reports refusals and successful copies as toasts.
 */
import { toastStore } from "@zorvy/design-system/core";
import { isOpenable } from "./addresses.ts";
import { t } from "./messages.ts";

/** Opens an address outside the application, or shows why that isn't possible. */
export function openAddress(address: string): void {
  // Addresses such as "javascript:" or "file:" never reach `window.open` and end in the warning.
  // "noreferrer" also leaves the new page without `window.opener`.
  if (isOpenable(address)) window.open(address, "_blank", "noreferrer");
  else toastStore.create({ id: "link-not-followed", feedback: "warning", title: t("not_openable") });
}

export async function copyAddress(address: string): Promise<void> {
  // Awaited first, so that success is only reported once the clipboard has the text.
  await navigator.clipboard.writeText(address);
  toastStore.create({ id: "link-copied", feedback: "success", title: t("copied"), timeout: 2000 });
}
