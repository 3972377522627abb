import { layerStack, toastStore } from "@zorvy/design-system/core";
import { getLocale } from "@zorvy/i18n";
import { Destroyable, logger, observable, service, when } from "@zorvy/signals";
import { sleep, yieldToOtherTasks } from "@zorvy/utils";
import { actionTable } from "../actions/ActionTable.ts";
import { appStore } from "../app/AppStore.ts";
import { type Contribution, type Feature, isContributionShown } from "../Feature.ts";
import { sessionMessages } from "../host/sessionNotices.ts";
import { documentFocus } from "../input/DocumentFocus.ts";
import { handleKeys } from "../input/handleKeys.ts";
import { fileRecoveryChoiceStore } from "../recovery/FileRecoveryChoiceStore.ts";
import type { LazyComponent } from "../rendering/lazyComponent.ts";

const BAR_SLOTS = ["logo", "besideTitle", "headerRight", "statusLeft", "statusRight"] as const;

/**
 * The parts of the frame that are rendered in the same task. Rendering all at once would block the renderer for several
 * frames.
 */
const STEPS = [["StatusBar", "LeftPane", "Sidebar"], ["MainToolbar"], ["Header", "Toasts", "Layers"]] as const;

export type FrameParts = typeof import("./parts/index.ts");

/** The features of the editor, and the parts of the frame around the document that show them. */
export class FrameStore extends Destroyable {
  /** The components of the frame that `show` has loaded so far. */
  @observable.ref accessor parts: Partial<FrameParts> | undefined;
  /** Additional features of the entry module. They must be added before `start` is called. */
  readonly extras: Feature[] = [];
  #features: readonly Feature[] = [];

  /**
   * Registers the actions of the features, and creates their services when the document is loaded. Must be called once.
   */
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

  /** Loads and shows the frame. Must be called after the document is visible, so that it doesn't delay the start. */
  async show(): Promise<void> {
    if (this.isShown) return;
    // The features may still be starting in the current task.
    await sleep(0);
    const shown = <Thing extends Contribution>(pick: (feature: Feature) => readonly Thing[] | undefined) =>
      this.contributions(pick).filter(isContributionShown);
    // All controls are loaded first, so that buttons don't move while the bars appear.
    const controls = [
      ...shown(({ toolbar }) => toolbar).flatMap(({ entries }) => entries),
      ...BAR_SLOTS.flatMap((name) => shown(({ slots }) => slots?.[name])).map(({ component }) => component),
    ] as Partial<LazyComponent<object>>[];
    const loading = Promise.allSettled([loadInterfaceFont(), ...controls.map((control) => control.load?.())]);
    // The first use of `Intl` makes the browser load its list of languages, which would interrupt rendering.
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

  /**
   * Returns the contributions of all features to one place, in their order, whether they are currently shown or not.
   */
  contributions<Thing extends Contribution>(pick: (feature: Feature) => readonly Thing[] | undefined): Thing[] {
    return this.#features.flatMap((feature) => pick(feature) ?? []).sort((a, b) => a.order - b.order);
  }
}

export const frameStore = service(FrameStore);

/** Loads both files of the font, for Latin and Cyrillic characters. */
async function loadInterfaceFont(): Promise<void> {
  await document.fonts.load(`1em ${getComputedStyle(document.body).fontFamily}`, "aя");
}

/** Shows why an edit was refused. */
function handleEditingDenied(): void {
  if (fileRecoveryChoiceStore.requestChoice()) return;
  const children = appStore.readonlyExplanation;
  toastStore.create({ id: "editing-denied", feedback: "info", title: sessionMessages.t("editForbidden"), children });
}
