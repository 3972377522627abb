import { modalStore } from "@zorvy/design-system/core";
import { appStore } from "@zorvy/editor-shared";
import { getLocale } from "@zorvy/i18n";
import { action, compareStructural, computed, Initable, logger, observable, reaction, service } from "@zorvy/signals";
import type { ImageStore, SelectedPromo, Translations } from "../records/Promo.ts";
import { takeSavedPromo } from "../renderer/savedPromos.ts";
import { choosePromos } from "./choosePromos.ts";
import { type SelectionParams, selectPromos } from "./selectPromos.ts";

export interface PromoQueueConfig {
  /** The service that chooses promotions. */
  readonly origin: string;
  /** The editor for which it chooses them. */
  readonly app: string;
  /** The version of the campaigns to choose from, if not the public one. */
  readonly cellaroVersion?: string;
  readonly debugParams?: string | undefined;
  readonly testIds?: readonly string[];
  /** Whether promotions may ask for the user's attention in this page, or something else has had it. */
  canClaimExclusiveUi(): boolean;
}

/** Promotions, with the texts and pictures that they name. */
export interface PromoSelection {
  readonly promos: readonly SelectedPromo[];
  readonly translations: Translations;
  readonly imageStore: ImageStore | undefined;
}

const NOTHING: PromoSelection = { promos: [], translations: {}, imageStore: undefined };

/** Knows which promotions a page has to show, and whether it may. It asks for them when the document is there. */
export class PromoQueueService extends Initable {
  @observable.ref accessor selection = NOTHING;
  /** The promotions have the user's attention to themselves, for as long as the page lives. */
  @observable.ref accessor hasExclusiveUiClaim = false;
  @observable.ref accessor #config: PromoQueueConfig | undefined;
  #request = new AbortController();

  @action configure(config: PromoQueueConfig): void {
    this.#config = config;
  }

  override init(): void {
    super.init();
    reaction(
      () => this.#params,
      (params) => void this.#load(params),
      { fireImmediately: true, equals: compareStructural },
    );
    this.onDestroy(() => this.#reset());
  }

  /** There is something to show, although a dialog may hide it. */
  @computed get isOverlayActive(): boolean {
    return appStore.isDocumentLoaded && this.hasExclusiveUiClaim && this.selection.promos.length > 0;
  }

  @computed get shouldShow(): boolean {
    return this.isOverlayActive && !modalStore.showModal;
  }

  @action.bound closePromo(closed: SelectedPromo): void {
    this.selection = { ...this.selection, promos: this.selection.promos.filter((promo) => promo !== closed) };
  }

  /** Shows these in place of what was chosen. */
  @action show(selection: PromoSelection): void {
    this.selection = selection;
    this.hasExclusiveUiClaim ||= selection.promos.length > 0 && this.#config!.canClaimExclusiveUi();
  }

  @computed get #params(): SelectionParams | undefined {
    if (!this.#config || !appStore.isDocumentLoaded) return undefined;
    const { app, cellaroVersion = "prod", debugParams, testIds } = this.#config;
    return {
      app,
      cellaroVersion,
      lang: getLocale(),
      tld: location.hostname.split(".").at(-1)!,
      ...(debugParams && { debugParams }),
      ...(testIds?.length && { testIds }),
    };
  }

  /** What comes for an earlier question no longer counts. */
  async #load(params: SelectionParams | undefined): Promise<void> {
    const { signal } = this.#reset();
    if (!params) return;
    try {
      const { current, persistent, ...texts } = await selectPromos(this.#config!.origin, params, signal);
      if (signal.aborted) return;
      const queues = [current, persistent].filter(({ isSelected }) => isSelected);
      const promos = choosePromos(
        queues.flatMap(({ selectedPromos }) => selectedPromos),
        location.search,
      );
      const saved = promos.length ? undefined : takeSavedPromo();
      this.show({ promos: saved ? [saved] : promos, ...texts });
    } catch (error) {
      if (signal.aborted) return;
      logger.warn("Flyerbox promos request failed", "service", { error, additional: { flyerboxParams: params } });
    }
  }

  @action #reset(): AbortController {
    this.#request.abort();
    this.selection = NOTHING;
    return (this.#request = new AbortController());
  }
}

export const promoQueueService = service(PromoQueueService);
