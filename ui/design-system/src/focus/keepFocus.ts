/**
 * Handles a press so that the focus stays where it is. That is "mousedown", or "pointerdown" for a disabled control,
 * which hears of no mouse and yet takes the focus away.
 */
export function keepFocus(event: { preventDefault(): void }): void {
  event.preventDefault();
}
