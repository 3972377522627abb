import { type ModalOptions, modalStore } from "@zorvy/design-system/core";
import { createElement } from "react";
import { busyUser } from "../input/BusyUser.ts";
import { documentFocus } from "../input/DocumentFocus.ts";
import { whenTypingPauses } from "../input/whenTypingPauses.ts";
import { type LazyComponent, trackLoading, whenComponentsAreRendered } from "../rendering/lazyComponent.ts";
import { frameStore } from "./FrameStore.ts";
import { HeldInput } from "./HeldInput.ts";

/** Loads a component that renders a `ModalFrame`, and shows it as a dialog. Closed by `modalStore`. */
export function openDialog<Props extends object>(
  dialog: LazyComponent<Props>,
  props: NoInfer<Props>,
  options?: ModalOptions,
): Promise<void> {
  return openHoldingInput(dialog, () => modalStore.openModal(createElement(dialog, props), options));
}

/**
 * Like `openDialog`, for a dialog that the user hasn't requested. Opens only when typing pauses, so that it takes no
 * keys that are meant for the document.
 */
export async function openWhenIdle<Props extends object>(
  dialog: LazyComponent<Props>,
  props: NoInfer<Props>,
): Promise<void> {
  await Promise.all([dialog.load(), frameStore.show()]);
  await whenTypingPauses();
  modalStore.openModal(createElement(dialog, props));
}

/**
 * Loads a component that takes the focus, and calls `show`. Keys that are pressed right after the shortcut are held
 * back for the component, because they would otherwise change the document.
 */
export async function openHoldingInput<Props>(component: LazyComponent<Props>, show: () => void): Promise<void> {
  // Even importing a loaded module is asynchronous, and the next key could arrive before.
  if (component.isLoaded() && frameStore.isShown) show();
  else await runBeforeInput(component.load(), show);
}

/**
 * Calls `act` as soon as `loading` and the frame are ready. Until then, input is held back and applied afterwards, and
 * edits of other users are delayed, because they could change the selection that `act` uses.
 */
export async function runBeforeInput<Needed>(
  loading: Needed | Promise<Needed>,
  act: (needed: Needed) => unknown,
): Promise<void> {
  const heldInput = documentFocus.hasFocus && !documentFocus.isInputHeld ? new HeldInput() : undefined;
  heldInput?.runInit();
  const endBusy = busyUser.begin();
  try {
    const [needed] = await trackLoading(Promise.all([loading, frameStore.show()]));
    heldInput?.releaseFocus();
    await act(needed);
    await whenComponentsAreRendered();
    await heldInput?.release();
  } finally {
    heldInput?.destroy();
    endBusy();
  }
}
