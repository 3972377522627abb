import { type ModalOptions, modalStore } from "@zorvy/design-system/core";
import { createElement } from "react";
import type { LazyComponent } from "./lazyComponent.ts";

/** Loads a component that renders a `ModalFrame`, and shows it as the page's dialog. `modalStore` closes it. */
export async function openDialog<Props extends object>(
  dialog: LazyComponent<Props>,
  props: NoInfer<Props>,
  options?: ModalOptions,
): Promise<void> {
  await dialog.load();
  modalStore.openModal(createElement(dialog, props), options);
}
