import { layerStack } from "@zorvy/design-system/core";
import { observable, service, when } from "@zorvy/signals";
import { actionTable } from "../actions/ActionTable.ts";
import { handleKeys } from "../actions/handleKeys.ts";
import { appStore } from "../app/AppStore.ts";
import { handleEditingDenied } from "../app/handleEditingDenied.ts";
import type { Feature, Placed } from "../Feature.ts";
import { documentFocus } from "./DocumentFocus.ts";

/** The features of a page, and where the frame around the document shows them. */
export class FrameStore {
  @observable.ref accessor #features: readonly Feature[] = [];

  /** Makes the keys of these features work, and starts their services with the document. A page calls it once. */
  start(features: readonly Feature[]): void {
    this.#features = features;
    for (const action of features.flatMap(({ actions = [] }) => actions)) actionTable.add(action);
    handleKeys();
    appStore.onEditingDenied(handleEditingDenied);
    layerStack.focusDocument = () => documentFocus.focus();
    when(
      () => appStore.isDocumentLoaded,
      () => service.instantiate(...features.flatMap(({ services = [] }) => services)),
    );
  }

  /** What all features have for one place, in order, be it shown now or not. */
  placed<Thing extends Placed>(pick: (feature: Feature) => readonly Thing[] | undefined): Thing[] {
    return this.#features.flatMap((feature) => pick(feature) ?? []).sort((a, b) => a.order - b.order);
  }
}

export const frameStore = service(FrameStore);
