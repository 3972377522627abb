import { type ModalOptions, modalStore } from "@zorvy/design-system/core";
import { createElement } from "react";
import { documentFocus } from "./frame/DocumentFocus.ts";
import { HeldInput } from "./frame/HeldInput.ts";
import { type LazyComponent, whenComponentsAreShown } from "./lazyComponent.ts";

/** Loads a component that renders a `ModalFrame`, and shows it as the page's dialog. `modalStore` closes it. */
export async function openDialog<Props extends object>(
  dialog: LazyComponent<Props>,
  props: NoInfer<Props>,
  options?: ModalOptions,
): Promise<void> {
  // Keys that come right after the shortcut are meant for the dialog, and would replace the selected text.
  const heldInput = documentFocus.hasFocus && !documentFocus.isHeld ? new HeldInput() : undefined;
  heldInput?.runInit();
  try {
    await dialog.load();
    heldInput?.giveUpFocus();
    modalStore.openModal(createElement(dialog, props), options);
    await whenComponentsAreShown();
    await heldInput?.release();
  } finally {
    heldInput?.destroy();
  }
}
