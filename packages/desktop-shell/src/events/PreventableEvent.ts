/** An event whose default action a listener can prevent, synchronously. */
export class PreventableEvent {
  #isPrevented = false;

  get isPrevented(): boolean {
    return this.#isPrevented;
  }

  prevent(): void {
    this.#isPrevented = true;
  }
}
