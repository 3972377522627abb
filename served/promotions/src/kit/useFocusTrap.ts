import { type RefObject, useEffect } from "react";

/** The boxes that keep the focus. Only the last one is active. */
const scopes: Element[] = [];

/** Returns the focus to a box when a script has moved it outside. The dialog itself handles Tab. */
export function useFocusTrap(box: HTMLElement | null, isEnabled: boolean): void {
  useEffect(() => {
    if (!box || !isEnabled) return undefined;
    let last: HTMLElement = box;
    scopes.push(box);
    const check = () => {
      const focused = document.activeElement;
      if (scopes.at(-1) !== box || !focused || focused === document.body || box.contains(focused)) return;
      if (!focused.hasAttribute("data-base-ui-focus-guard")) (last.isConnected ? last : box).focus();
    };
    const follow = ({ target }: FocusEvent) => {
      if (box.contains(target as Node)) last = target as HTMLElement;
      // Wait a frame, because the focus may be moved again.
      else requestAnimationFrame(check);
    };
    document.addEventListener("focusin", follow, true);
    return () => {
      document.removeEventListener("focusin", follow, true);
      scopes.splice(scopes.indexOf(box), 1);
    };
  }, [box, isEnabled]);
}

/** Focuses another element than the previous one when a box closes. */
export function useRestoreFocus(target: RefObject<HTMLElement | null> | undefined): void {
  useEffect(() => {
    if (!target) return undefined;
    return () => {
      const element = target.current;
      // The page can't be focused until the dialog has been removed.
      setTimeout(() => element?.isConnected && element.focus());
    };
  }, [target]);
}
