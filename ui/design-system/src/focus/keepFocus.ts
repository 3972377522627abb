/**
 * Event handler that prevents a press from moving the focus. Use it for "mousedown", or for "pointerdown" of a disabled
 * control, which gets no mouse events but would still remove the focus.
 */
export function keepFocus(event: { preventDefault(): void }): void {
  event.preventDefault();
}
