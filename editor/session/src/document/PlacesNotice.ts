import { toastStore } from "@zorvy/design-system/core";
import type { EventCommandManager } from "@zorvy/document-crdt";

/** A notice about places in the text, of which there is one at a time. It grows while it is shown, and goes once it holds for none of them. */
export class PlacesNotice<Place> {
  #told: readonly Place[] = [];

  constructor(
    private readonly id: string,
    private readonly holds: (place: Place) => boolean,
    private readonly show: (places: readonly Place[]) => void,
  ) {}

  tell(places: readonly Place[]): void {
    const known = toastStore.has(this.id) ? this.#told : [];
    this.#told = [...known, ...places].filter(this.holds);
    if (!this.#told.length) toastStore.close(this.id);
    else if (places.length || this.#told.length < known.length) this.show(this.#told);
  }

  /** Looks at the places again whenever others have edited, or somebody has undone something. Returns what ends that. */
  follow({ emitter }: EventCommandManager): () => void {
    return emitter.subscribe("afterModelChange", ({ origin }) => {
      if (origin !== "local" && toastStore.has(this.id)) this.tell([]);
    });
  }
}
