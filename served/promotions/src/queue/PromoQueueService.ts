import { modalStore } from "@zorvy/design-system/core";
import { appStore, featureFlags } from "@zorvy/editor-shared";
import {
  action,
  compareStructural,
  computed,
  Initable,
  logger,
  observable,
  reaction,
  runInAction,
  service,
} from "@zorvy/signals";
import { toError, VError, withTimeout } from "@zorvy/utils";
import { hasTexts } from "../content/texts.ts";
import type { ImageStore, SelectedPromo } from "../records/Promo.ts";
import { matchesAddress, savePromo, takeSavedPromo } from "../renderer/savedPromos.ts";
import { choosePromos } from "./choosePromos.ts";
import type { SelectionParams, SelectionReply } from "./selectPromos.ts";

export interface PromoQueueConfig {
  /** Requests the selected promotions. */
  readonly select: (params: SelectionParams, signal: AbortSignal) => Promise<SelectionReply>;
  /** A new request is sent when these change. */
  readonly params: SelectionParams;
  /**
   * Whether promotions may claim the user's attention in this web page. `false` if something else has already done so.
   */
  readonly canClaimExclusiveUi: () => boolean;
  /** A feature flag that must be on for promotions. */
  readonly featureFlag?: string;
  /** Whether the web page has everything that a promotion needs. Otherwise another one is chosen. */
  readonly canShow: (promo: SelectedPromo) => boolean;
}

/** Promotions, with the texts and pictures that they refer to. */
export interface PromoSelection {
  readonly promos: readonly SelectedPromo[];
  readonly translations?: unknown;
  readonly imageStore: ImageStore | undefined;
}

export type QueueName = "current" | "persistent";

/** The state of the last request. */
export type RequestState =
  | { readonly status: "idle" }
  | { readonly status: "loading" | "success"; readonly params: SelectionParams }
  | { readonly status: "error"; readonly params: SelectionParams; readonly error: Error };

const TIMEOUT_MS = 10_000;
const EMPTY_SELECTION: PromoSelection = { promos: [], imageStore: undefined };

/** The promotions of a web page, and whether they may be shown. They are requested after the document has loaded. */
export class PromoQueueService extends Initable {
  @observable.ref accessor selection = EMPTY_SELECTION;
  @observable.ref accessor requestState: RequestState = { status: "idle" };
  /** Whether promotions have claimed the user's attention. It stays `true` as long as the web page is open. */
  @observable.ref accessor hasExclusiveUiClaim = false;
  @observable.ref accessor #config: PromoQueueConfig | undefined;
  @observable.ref accessor #hiddenQueues: readonly QueueName[] = [];
  #queues = new WeakMap<SelectedPromo, QueueName>();
  #request = new AbortController();

  @action configure(config: PromoQueueConfig): void {
    this.#config = config;
  }

  override init(): void {
    super.init();
    const options = { fireImmediately: true, equals: compareStructural };
    reaction(
      () => this.#availableConfig,
      () => void this.refresh(),
      options,
    );
    this.onDestroy(() => this.#reset());
  }

  /** Requests promotions again with the same parameters. */
  async refresh(): Promise<void> {
    const request = this.#reset();
    const config = this.#availableConfig;
    if (config) await this.#ask(config, request);
  }

  /** `undefined` if the web page has no promotions, or its document hasn't loaded yet. */
  @computed get #availableConfig(): PromoQueueConfig | undefined {
    const flag = this.#config?.featureFlag;
    return appStore.isDocumentLoaded && !(flag && featureFlags.isOff(flag)) ? this.#config : undefined;
  }

  get status(): RequestState["status"] {
    return this.requestState.status;
  }

  /** The parameters of the last request. */
  get request(): SelectionParams | undefined {
    return this.requestState.status === "idle" ? undefined : this.requestState.params;
  }

  get lastError(): Error | undefined {
    return this.requestState.status === "error" ? this.requestState.error : undefined;
  }

  /** The promotions of all queues that aren't hidden. */
  @computed get activePromos(): readonly SelectedPromo[] {
    return this.selection.promos.filter((promo) => !this.#hiddenQueues.includes(this.#queues.get(promo)!));
  }

  /** Whether there are promotions to show. A dialog may still hide them. */
  @computed get isOverlayActive(): boolean {
    return this.#availableConfig !== undefined && this.hasExclusiveUiClaim && this.activePromos.length > 0;
  }

  @computed get shouldShow(): boolean {
    return this.isOverlayActive && !modalStore.showModal;
  }

  @action.bound closePromo(closed: SelectedPromo): void {
    this.selection = { ...this.selection, promos: this.selection.promos.filter((promo) => promo !== closed) };
  }

  /** Hides the promotions of a queue until new ones are selected. */
  @action deactivate(queue: QueueName): void {
    this.#hiddenQueues = [...this.#hiddenQueues, queue];
  }

  /** Ignores the response if another request was sent since then. */
  async #ask(
    { select, params, canClaimExclusiveUi, canShow }: PromoQueueConfig,
    { signal }: AbortController,
  ): Promise<void> {
    const late = new AbortController();
    this.requestState = { status: "loading", params };
    try {
      const asking = select(params, AbortSignal.any([signal, late.signal]));
      const { current, persistent, ...content } = await withTimeout(asking, TIMEOUT_MS, () => {
        const error = new VError("Flyerbox promos request timeout");
        late.abort(error);
        return error;
      });
      if (signal.aborted) return;
      for (const promo of current.selectedPromos) this.#queues.set(promo, "current");
      for (const promo of persistent.selectedPromos) this.#queues.set(promo, "persistent");
      const queues = [current, persistent].filter(({ isSelected }) => isSelected);
      // Skips promotions without texts in the user's language, which would be a dialog with an empty button.
      const suits = (promo: SelectedPromo, translations: unknown) =>
        hasTexts(translations, promo.promo, params.lang) && canShow(promo);
      const promos = choosePromos(
        queues.flatMap(({ selectedPromos }) => selectedPromos).filter((promo) => suits(promo, content.translations)),
        location,
      );
      const mayShow = this.hasExclusiveUiClaim || canClaimExclusiveUi();
      const isServed = promos.some(({ promo }) => matchesAddress(promo, location.href));
      // A saved promotion is only taken if it can be shown now.
      const saved = mayShow && !isServed ? takeSavedPromo() : undefined;
      // A saved promotion replaces all others, which are saved in turn.
      if (saved) for (const promo of promos) savePromo(promo, content);
      runInAction(() => {
        this.selection =
          saved && suits(saved.promo, saved.translations)
            ? { ...saved, promos: [saved.promo] }
            : { promos, ...content };
        this.hasExclusiveUiClaim ||= this.selection.promos.length > 0 && mayShow;
        this.requestState = { status: "success", params };
      });
    } catch (error) {
      if (signal.aborted) return;
      this.requestState = { status: "error", params, error: toError(error) };
      logger.error("Flyerbox promos request failed", "service", { error, additional: { flyerboxParams: params } });
    }
  }

  @action #reset(): AbortController {
    this.#request.abort();
    this.selection = EMPTY_SELECTION;
    this.#hiddenQueues = [];
    this.requestState = { status: "idle" };
    return (this.#request = new AbortController());
  }
}

export const promoQueueService = service(PromoQueueService);
