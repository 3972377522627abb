import { type RefObject, useEffect } from "react";

/** The boxes that hold the focus. Only the newest does. */
const scopes: Element[] = [];

/** Brings the focus back to a box when a script has taken it out. Its own way round with Tab is the dialog's. */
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
      // Who moves the focus may not be done yet.
      else requestAnimationFrame(check);
    };
    document.addEventListener("focusin", follow, true);
    return () => {
      document.removeEventListener("focusin", follow, true);
      scopes.splice(scopes.indexOf(box), 1);
    };
  }, [box, isEnabled]);
}

/** Gives the focus to an element of the caller's choice when a box closes, in place of the one that had it before. */
export function useRestoreFocus(target: RefObject<HTMLElement | null> | undefined): void {
  useEffect(() => {
    if (!target) return undefined;
    return () => {
      const element = target.current;
      // The page behind a dialog can't be focused before the dialog is gone.
      setTimeout(() => element?.isConnected && element.focus());
    };
  }, [target]);
}
