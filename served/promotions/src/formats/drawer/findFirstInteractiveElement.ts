/** Returns the first visible link, button or field. Elements without text are skipped, except for buttons. */
export function findFirstInteractiveElement(scope: Element): HTMLElement | undefined {
  return [...scope.querySelectorAll<HTMLElement>("a[href], button, input, select, textarea")].find(
    (element) =>
      element.checkVisibility() &&
      !element.closest("[aria-hidden=true]") &&
      (element.matches("button") || element.textContent.trim()),
  );
}
