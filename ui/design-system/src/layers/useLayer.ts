import { useEffectEvent, useLayoutEffect, useState } from "react";
import { layerStack } from "./LayerStack.ts";
import { PopupFocusKeeper } from "./PopupFocusKeeper.ts";

/** Keeps a component in the page's stack of layers while it is open. */
export function useLayer(
  isOpen: boolean,
  onEscape: () => void,
  isModal = false,
  onPress?: (target: EventTarget | null) => void,
): void {
  const handleEscape = useEffectEvent(onEscape);
  const handlePress = useEffectEvent((target: EventTarget | null) => onPress?.(target));
  useLayoutEffect(
    () =>
      isOpen
        ? layerStack.add({ isModal, onEscape: () => handleEscape(), onPress: (target) => handlePress(target) })
        : undefined,
    [isOpen, isModal],
  );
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
