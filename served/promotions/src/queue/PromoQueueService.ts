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
import { speaks } from "../content/texts.ts";
import type { ImageStore, SelectedPromo } from "../records/Promo.ts";
import { savePromo, suitsAddress, takeSavedPromo } from "../renderer/savedPromos.ts";
import { choosePromos } from "./choosePromos.ts";
import type { SelectionParams, SelectionReply } from "./selectPromos.ts";

export interface PromoQueueConfig {
  /** Asks who chooses the promotions. */
  readonly select: (params: SelectionParams, signal: AbortSignal) => Promise<SelectionReply>;
  /** Nothing is asked again as long as these are equal. */
  readonly params: SelectionParams;
  /** Whether promotions may ask for the user's attention in this page, or something else has had it. */
  readonly canClaimExclusiveUi: () => boolean;
  /** A switch without which there are no promotions. */
  readonly featureFlag?: string;
  /** Whether the page has what a promotion needs. Others take the place of one that it can't show. */
  readonly canShow: (promo: SelectedPromo) => boolean;
}

/** Promotions, with the texts and pictures that they name. */
export interface PromoSelection {
  readonly promos: readonly SelectedPromo[];
  readonly translations?: unknown;
  readonly imageStore: ImageStore | undefined;
}

export type QueueName = "current" | "persistent";

/** What has become of the last question for promotions. */
export type RequestState =
  | { readonly status: "idle" }
  | { readonly status: "loading" | "success"; readonly params: SelectionParams }
  | { readonly status: "error"; readonly params: SelectionParams; readonly error: Error };

const TIMEOUT_MS = 10_000;
const NOTHING: PromoSelection = { promos: [], imageStore: undefined };

/** Knows which promotions a page has to show, and whether it may. It asks for them when the document is there. */
export class PromoQueueService extends Initable {
  @observable.ref accessor selection = NOTHING;
  @observable.ref accessor requestState: RequestState = { status: "idle" };
  /** The promotions have the user's attention to themselves, for as long as the page lives. */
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

  /** Asks anew, although nothing has changed that the promotions are chosen by. */
  async refresh(): Promise<void> {
    const request = this.#reset();
    const config = this.#availableConfig;
    if (config) await this.#ask(config, request);
  }

  /** Nothing while there are no promotions in this page. */
  @computed get #availableConfig(): PromoQueueConfig | undefined {
    const flag = this.#config?.featureFlag;
    return appStore.isDocumentLoaded && !(flag && featureFlags.isOff(flag)) ? this.#config : undefined;
  }

  get status(): RequestState["status"] {
    return this.requestState.status;
  }

  /** What the promotions were chosen by. */
  get request(): SelectionParams | undefined {
    return this.requestState.status === "idle" ? undefined : this.requestState.params;
  }

  get lastError(): Error | undefined {
    return this.requestState.status === "error" ? this.requestState.error : undefined;
  }

  /** The promotions of the queues that show. */
  @computed get activePromos(): readonly SelectedPromo[] {
    return this.selection.promos.filter((promo) => !this.#hiddenQueues.includes(this.#queues.get(promo)!));
  }

  /** There is something to show, although a dialog may hide it. */
  @computed get isOverlayActive(): boolean {
    return this.#availableConfig !== undefined && this.hasExclusiveUiClaim && this.activePromos.length > 0;
  }

  @computed get shouldShow(): boolean {
    return this.isOverlayActive && !modalStore.showModal;
  }

  @action.bound closePromo(closed: SelectedPromo): void {
    this.selection = { ...this.selection, promos: this.selection.promos.filter((promo) => promo !== closed) };
  }

  /** Hides the promotions of a queue until others are chosen. */
  @action deactivate(queue: QueueName): void {
    this.#hiddenQueues = [...this.#hiddenQueues, queue];
  }

  /** What comes for an earlier question no longer counts. */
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
      // Without texts in the user's language a dialog would cover the document with an empty button.
      const suits = (promo: SelectedPromo, translations: unknown) =>
        speaks(translations, promo.promo, params.lang) && canShow(promo);
      const promos = choosePromos(
        queues.flatMap(({ selectedPromos }) => selectedPromos).filter((promo) => suits(promo, content.translations)),
        location,
      );
      const mayShow = this.hasExclusiveUiClaim || canClaimExclusiveUi();
      const isServed = promos.some(({ promo }) => suitsAddress(promo, location.href));
      // What was kept for this address waits on for a page that has the user's attention.
      const saved = mayShow && !isServed ? takeSavedPromo() : undefined;
      // It takes the place of all others, which wait for their addresses.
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
    this.selection = NOTHING;
    this.#hiddenQueues = [];
    this.requestState = { status: "idle" };
    return (this.#request = new AbortController());
  }
}

export const promoQueueService = service(PromoQueueService);
