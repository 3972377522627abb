import { type RefCallback, useCallback, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { focusRegion, keepFocusInside } from "./focusRegion.ts";
import { type Layer, layerStack } from "./LayerStack.ts";
import { PopupFocusKeeper } from "./PopupFocusKeeper.ts";

/** Adds a component to the page's layers while it is open. */
export function useLayer(
  isOpen: boolean,
  onEscape: Layer["onEscape"],
  { isModal = false, onPress, finish }: Partial<Omit<Layer, "onEscape">> = {},
): void {
  const isMenu = finish !== undefined;
  const canClose = onEscape !== undefined;
  const handlers = useEffectEvent(() => ({ onEscape, onPress, finish }));
  useLayoutEffect(() => {
    if (!isOpen) return undefined;
    return layerStack.add({
      isModal,
      onPress: (event) => handlers().onPress?.(event),
      ...(canClose && { onEscape: (event) => handlers().onEscape!(event) }),
      ...(isMenu && { finish: () => handlers().finish!() }),
    });
  }, [isOpen, isModal, canClose, isMenu]);
}

/**
 * Returns a `ref` that moves the focus into an element that requires user input. The focus moves there again when
 * `asked` changes.
 */
export function useInitialFocus(asked?: unknown): RefCallback<HTMLElement> {
  const place = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the focus must move again when `asked` changes.
  useLayoutEffect(() => {
    if (place.current) focusRegion(place.current);
  }, [asked]);
  // The element may appear later than its component.
  return useCallback((element: HTMLElement | null) => {
    place.current = element;
    return element ? keepFocusInside(element) : undefined;
  }, []);
}

/**
 * Restores the previous focus when the component is unmounted, unless `isWanted` is `false`. For layers that are only
 * mounted while they are open.
 */
export function useFocusReturn(isWanted = true): PopupFocusKeeper {
  const [keeper] = useState(() => {
    // Remembered during rendering, because a field inside may take the focus before an effect runs.
    const keeper = new PopupFocusKeeper();
    keeper.rememberOpener();
    return keeper;
  });
  useLayoutEffect(() => {
    keeper.cancelReturn();
    return () => {
      if (isWanted) keeper.returnFocusLater();
    };
  }, [keeper, isWanted]);
  return keeper;
}
