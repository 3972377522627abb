import { type ModalOptions, modalStore } from "@zorvy/design-system/core";
import { createElement } from "react";
import { busyUser } from "../input/BusyUser.ts";
import { documentFocus } from "../input/DocumentFocus.ts";
import { whenTypingPauses } from "../input/whenTypingPauses.ts";
import { beforeShown, type LazyComponent, whenComponentsAreShown } from "../rendering/lazyComponent.ts";
import { frameStore } from "./FrameStore.ts";
import { HeldInput } from "./HeldInput.ts";

/** Loads a component that renders a `ModalFrame`, and shows it as the page's dialog. `modalStore` closes it. */
export function openDialog<Props extends object>(
  dialog: LazyComponent<Props>,
  props: NoInfer<Props>,
  options?: ModalOptions,
): Promise<void> {
  return openForTyping(dialog, () => modalStore.openModal(createElement(dialog, props), options));
}

/**
 * Does so with a dialog that nobody has asked for. It takes no key that is meant for the document, and waits for a
 * pause.
 */
export async function openUninvited<Props extends object>(
  dialog: LazyComponent<Props>,
  props: NoInfer<Props>,
): Promise<void> {
  await Promise.all([dialog.load(), frameStore.show()]);
  await whenTypingPauses();
  modalStore.openModal(createElement(dialog, props));
}

/**
 * Loads a component that takes the focus, and shows it by `show`. Keys that come right after the shortcut are meant for
 * it, and would change the document.
 */
export async function openForTyping<Props>(component: LazyComponent<Props>, show: () => void): Promise<void> {
  // To import what is there already would take longer than the user's next key.
  if (component.isLoaded() && frameStore.isShown) show();
  else await actBeforeInput(component.load(), show);
}

/**
 * Does something as soon as what it needs has loaded, and the frame around the document. What the user types and clicks
 * until then comes after it, and so do the edits of other users, which could take away the place that he has asked for
 * it at.
 */
export async function actBeforeInput<Needed>(
  loading: Needed | Promise<Needed>,
  act: (needed: Needed) => unknown,
): Promise<void> {
  const heldInput = documentFocus.hasFocus && !documentFocus.isHeld ? new HeldInput() : undefined;
  heldInput?.runInit();
  const endBusy = busyUser.begin();
  try {
    const [needed] = await beforeShown(Promise.all([loading, frameStore.show()]));
    heldInput?.giveUpFocus();
    await act(needed);
    await whenComponentsAreShown();
    await heldInput?.release();
  } finally {
    heldInput?.destroy();
    endBusy();
  }
}
