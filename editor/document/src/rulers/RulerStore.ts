import { appStore, userSettingsStore } from "@zorvy/editor-shared";
import { computed, observable, service } from "@zorvy/signals";
import { editorSelection } from "../positions/EditorSelection.ts";
import { startOf } from "../positions/positions.ts";
import { findOnPages } from "../selection/screen/findOnPages.ts";
import { documentView } from "../view/DocumentView.ts";
import { paragraphMarks } from "./paragraphMarks.ts";
import type { RulerAxis, RulerContext, RulerMark, RulerMarkSource } from "./RulerMark.ts";

/** Whether the rulers are shown, the area that they measure, and the marks that features add to them. */
export class RulerStore {
  @observable.ref accessor #sources: readonly (readonly [RulerAxis, RulerMarkSource])[] = [];
  #lastPlace: RulerContext | undefined;

  get isShown(): boolean {
    return Boolean(userSettingsStore.getLocalStorageSettings("showRulers") ?? !appStore.isCompactUi);
  }

  /** The choice also applies to windows that are opened later. */
  toggle(): void {
    userSettingsStore.updateLocalStorageSetting("showRulers", !this.isShown);
  }

  /**
   * Adds the marks of a feature to a ruler. Called by a service of that feature. Marks of paragraphs are in front of
   * others.
   */
  addMarks(axis: RulerAxis, source: RulerMarkSource): void {
    this.#sources = [...this.#sources, [axis, source]];
  }

  /** Keeps its value while the layout is outdated. */
  @computed get place(): RulerContext | undefined {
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
