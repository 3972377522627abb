/**
 * Returns the first link, button or field that the user sees. One without words is passed over, unless it is a button.
 */
export function firstInteractiveElement(scope: Element): HTMLElement | undefined {
  return [...scope.querySelectorAll<HTMLElement>("a[href], button, input, select, textarea")].find(
    (element) =>
      element.checkVisibility() &&
      !element.closest("[aria-hidden=true]") &&
      (element.matches("button") || element.textContent.trim()),
  );
}
