import { appStore, userSettingsStore } from "@zorvy/editor-shared";
import { computed, observable, service } from "@zorvy/signals";
import { editorSelection } from "../places/EditorSelection.ts";
import { startOf } from "../places/places.ts";
import { findOnPages } from "../selection/screen/findOnPages.ts";
import { documentView } from "../view/DocumentView.ts";
import { paragraphMarks } from "./paragraphMarks.ts";
import type { RulerAxis, RulerMark, RulerMarkSource, RulerPlace } from "./RulerMark.ts";

/** Whether the rulers are shown, what they measure, and the marks that features put on them. */
export class RulerStore {
  @observable.ref accessor #sources: readonly (readonly [RulerAxis, RulerMarkSource])[] = [];
  #lastPlace: RulerPlace | undefined;

  get isShown(): boolean {
    return Boolean(userSettingsStore.getLocalStorageSettings("showRulers") ?? !appStore.isCompactUi);
  }

  /** The choice holds for the windows that are opened later, too. */
  toggle(): void {
    userSettingsStore.updateLocalStorageSetting("showRulers", !this.isShown);
  }

  /** Lets a feature put marks on a ruler; a service of its own calls this. Those of the paragraph lie on top. */
  addMarks(axis: RulerAxis, source: RulerMarkSource): void {
    this.#sources = [...this.#sources, [axis, source]];
  }

  /** While the layout is behind, the rulers stay where they were. */
  @computed get place(): RulerPlace | undefined {
    const pages = documentView.builder?.pages ?? [];
    const { from, isCellRange } = editorSelection.first;
    this.#lastPlace = findOnPages(isCellRange ? startOf(from.node) : from) ?? this.#lastPlace;
    return this.#lastPlace && this.#lastPlace.pageIndex < pages.length ? this.#lastPlace : undefined;
  }

  marksOn(axis: RulerAxis): RulerMark[] {
    const { place } = this;
    if (!place) return [];
    const added = this.#sources.flatMap(([other, source]) => (other === axis ? source(place) : []));
    return axis === "horizontal" ? [...added, ...paragraphMarks(place)] : added;
  }
}

export const rulerStore = service(RulerStore);
