import { useEffectEvent, useLayoutEffect, useState } from "react";
import { type Layer, layerStack } from "./LayerStack.ts";
import { PopupFocusKeeper } from "./PopupFocusKeeper.ts";

/** Keeps a component in the page's stack of layers while it is open. */
export function useLayer(
  isOpen: boolean,
  onEscape: () => void,
  { isModal = false, onPress, finish }: Partial<Omit<Layer, "onEscape">> = {},
): void {
  const isMenu = finish !== undefined;
  const handlers = useEffectEvent(() => ({ onEscape, onPress, finish }));
  useLayoutEffect(() => {
    if (!isOpen) return undefined;
    return layerStack.add({
      isModal,
      onEscape: () => handlers().onEscape(),
      onPress: (target) => handlers().onPress?.(target),
      ...(isMenu && { finish: () => handlers().finish!() }),
    });
  }, [isOpen, isModal, isMenu]);
}

/** Gives the focus back to where it was before a layer that is mounted only while it is open. */
export function useFocusReturn(): PopupFocusKeeper {
  const [keeper] = useState(() => {
    // By the time of an effect, a field inside may have taken the focus.
    const keeper = new PopupFocusKeeper();
    keeper.rememberOpener();
    return keeper;
  });
  useLayoutEffect(() => {
    keeper.cancelReturn();
    return () => keeper.returnFocusLater();
  }, [keeper]);
  return keeper;
}
