import { layerStack, toastStore } from "@zorvy/design-system/core";
import { getLocale } from "@zorvy/i18n";
import { Destroyable, logger, observable, service, when } from "@zorvy/signals";
import { sleep, yieldToOtherTasks } from "@zorvy/utils";
import { actionTable } from "../actions/ActionTable.ts";
import { appStore } from "../app/AppStore.ts";
import { type Feature, isShown, type Placed } from "../Feature.ts";
import { sessionMessages } from "../host/sessionNotices.ts";
import { documentFocus } from "../input/DocumentFocus.ts";
import { handleKeys } from "../input/handleKeys.ts";
import { fileRecoveryChoiceStore } from "../recovery/FileRecoveryChoiceStore.ts";
import type { LazyComponent } from "../rendering/lazyComponent.ts";

const BAR_SLOTS = ["logo", "besideTitle", "headerRight", "statusLeft", "statusRight"] as const;

/** The parts that are rendered in one task each. All in one would hold the page for several frames. */
const STEPS = [["StatusBar", "LeftPane", "Sidebar"], ["MainToolbar"], ["Header", "Toasts", "Layers"]] as const;

export type FrameParts = typeof import("./parts/index.ts");

/** The features of a page, and where the frame around the document shows them. */
export class FrameStore extends Destroyable {
  /** What fills the bars, as far as `show` has loaded it. */
  @observable.ref accessor parts: Partial<FrameParts> | undefined;
  /** What a page's entry adds to the editor. It has to be here before the editor starts. */
  readonly extras: Feature[] = [];
  #features: readonly Feature[] = [];

  /** Makes the keys of the features work, and starts their services with the document. A page calls it once. */
  start(own: readonly Feature[]): void {
    const features = [...own, ...this.extras];
    this.#features = features;
    for (const action of features.flatMap(({ actions = [] }) => actions)) actionTable.add(action);
    const ended = new AbortController();
    this.onDestroy(() => ended.abort());
    handleKeys(ended.signal);
    appStore.onEditingDenied(handleEditingDenied);
    layerStack.focusDocument = () => documentFocus.focus();
    when(
      () => appStore.isDocumentLoaded,
      () => service.instantiate(...features.flatMap(({ services = [] }) => services)),
    );
  }

  get isShown(): boolean {
    return this.parts?.Layers !== undefined;
  }

  /** Fills the frame. The start has no time to spare for that, so call it when the user sees the document. */
  async show(): Promise<void> {
    if (this.isShown) return;
    // The features may be starting in this task.
    await sleep(0);
    const shown = <Thing extends Placed>(pick: (feature: Feature) => readonly Thing[] | undefined) =>
      this.placed(pick).filter(isShown);
    // The bars appear whole, or their buttons would move about.
    const controls = [
      ...shown(({ toolbar }) => toolbar).flatMap(({ entries }) => entries),
      ...BAR_SLOTS.flatMap((name) => shown(({ slots }) => slots?.[name])).map(({ component }) => component),
    ] as Partial<LazyComponent<object>>[];
    const loading = Promise.allSettled([loadInterfaceFont(), ...controls.map((control) => control.load?.())]);
    // The first text with a number would make the browser list its languages, in the middle of a bar.
    await sleep(0);
    Intl.NumberFormat.supportedLocalesOf(getLocale());
    try {
      const [parts] = await Promise.all([import("./parts/index.ts"), loading]);
      for (const names of STEPS) {
        if (this.parts?.[names[0]]) continue;
        await yieldToOtherTasks();
        this.parts = { ...this.parts, ...Object.fromEntries(names.map((name) => [name, parts[name]])) };
      }
    } catch (error) {
      logger.error("Unable to load the frame", "ui", { error });
    }
  }

  /** What all features have for one place, in order, be it shown now or not. */
  placed<Thing extends Placed>(pick: (feature: Feature) => readonly Thing[] | undefined): Thing[] {
    return this.#features.flatMap((feature) => pick(feature) ?? []).sort((a, b) => a.order - b.order);
  }
}

export const frameStore = service(FrameStore);

/** Loads both files of the font: that for Latin letters, and that for Cyrillic ones. */
async function loadInterfaceFont(): Promise<void> {
  await document.fonts.load(`1em ${getComputedStyle(document.body).fontFamily}`, "aя");
}

/** Tells the user why an edit was refused. */
function handleEditingDenied(): void {
  if (fileRecoveryChoiceStore.requestChoice()) return;
  const children = appStore.readonlyExplanation;
  toastStore.create({ id: "editing-denied", feedback: "info", title: sessionMessages.t("editForbidden"), children });
}
