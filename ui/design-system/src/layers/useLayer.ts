import { type RefCallback, useCallback, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { enterPlace, stayInPlace } from "./enterPlace.ts";
import { type Layer, layerStack } from "./LayerStack.ts";
import { PopupFocusKeeper } from "./PopupFocusKeeper.ts";

/** Keeps a component in the page's stack of layers while it is open. */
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
 * Gives the keyboard to what waits for the user, as the `ref` of its element. What is asked for again while it is open
 * gets it again: `asked` is another value then.
 */
export function useKeyboard(asked?: unknown): RefCallback<HTMLElement> {
  const place = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: It is entered each time anew.
  useLayoutEffect(() => {
    if (place.current) enterPlace(place.current);
  }, [asked]);
  // The element may appear later than its component.
  return useCallback((element: HTMLElement | null) => {
    place.current = element;
    return element ? stayInPlace(element) : undefined;
  }, []);
}

/**
 * Gives the focus back to where it was before a layer that is mounted only while it is open, unless it isn't wanted.
 */
export function useFocusReturn(isWanted = true): PopupFocusKeeper {
  const [keeper] = useState(() => {
    // By the time of an effect, a field inside may have taken the focus.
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
