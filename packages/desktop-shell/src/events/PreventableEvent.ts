/** An event whose usual consequence a listener may call off, while it is being told. */
export class PreventableEvent {
  #isPrevented = false;

  get isPrevented(): boolean {
    return this.#isPrevented;
  }

  prevent(): void {
    this.#isPrevented = true;
  }
}
