/*
 * Turns the operator's settings, the user and the web page into a configuration for
 * promoQueueService, and gives the renderer what it needs to draw the result. Construction reads
 * the settings and creates the service clients; init then starts error reporting, coordinates with
 * onboardings and configures the queue. Later changes of region and the devtools setters go
 * through the same configure step, and the queue service decides whether a new request follows.
 * The host getter combines its selection with the clients and callbacks kept here.
 */
import { editorSettings, sidebarStore } from "@zorvy/editor-shared";
import { getLocale } from "@zorvy/i18n";
import { CounterLineQueue, formatCounterLine, onboardingsService } from "@zorvy/services-menu";
import { appSettings, editingSession, type PromotionSettings, staticSettingsStore } from "@zorvy/session-editor";
import { Initable, logger, reaction, service } from "@zorvy/signals";
import { formHasNoReceiver } from "../content/findLeadReceiver.ts";
import { ErrorLogger } from "../errors/ErrorLogger.ts";
import { initRum, type RumConfig } from "../errors/initRum.ts";
import { ignoredErrorPatterns } from "../errors/outsideScripts.ts";
import type { SelectedPromo } from "../records/Promo.ts";
import type { PromoHost } from "../renderer/PromoHost.ts";
import { promosOnScreen } from "../renderer/PromosOnScreen.ts";
import { desktopRegistry, mobileRegistry } from "../renderer/registries.ts";
import { typingPause } from "../renderer/typingPause.ts";
import { validateCloudApiOrigin } from "../services/validateCloudApiOrigin.ts";
import { UserData } from "../userData/UserData.ts";
import { promoQueueService } from "./PromoQueueService.ts";
import { selectExamples } from "./selectExamples.ts";
import { selectPromos } from "./selectPromos.ts";

/** Connects promotions with the web page that shows them. */
class PromoRuntime extends Initable {
  /**
   * Must stay above the fields that call #use, which reads it while they are initialised.
   */
  readonly #settings = appSettings().promotions!;
  /** Touch screens have their own formats. */
  readonly #platform = matchMedia("(pointer: coarse)").matches ? "touch" : "desktop";
  /**
   * Read once at construction, so a later sign-in isn't picked up. It needs #platform to be
   * initialised first.
   */
  readonly #who = { uid: userId(), lang: getLocale(), platform: this.#platform } as const;
  readonly #counter = this.#use("counter", (origin) => new CounterLineQueue(`${origin}/clicks/click`));
  readonly #errors = this.#use("counter", () => new ErrorLogger());
  readonly #userData = this.#use("userData", (origin) => new UserData(origin));
  readonly #urls = {
    marvane: this.#use("tariffs", (origin) => origin),
    gateway: this.#use("gateway", (origin) => origin),
  };
  readonly #onboardings = appSettings().services?.onboardings && onboardingsService;
  /**
   * Binding the origin leaves a function of params and signal, as the queue configuration expects.
   * Without a usable address this is undefined, and #configure returns early unless examples are
   * on.
   */
  readonly #select = this.#use("selection", (origin) => selectPromos.bind(undefined, origin));
  #showsExamples = false;

  /** The settings that developers can change. */
  readonly devtools = {
    /** The version of the campaigns from which promotions are selected. */
    cellaroVersion: "prod",
    debugParams: undefined as string | undefined,
    mode: appSettings().environment === "mock" ? "mock" : "cellaro",
    applyParams: ({ cellaroVersion, debugParams }: { cellaroVersion: string; debugParams?: string | undefined }) => {
      // An empty debugParams becomes undefined, so #configure leaves the key out. No reaction
      // watches this plain object, hence the explicit call afterwards.
      Object.assign(this.devtools, { cellaroVersion, debugParams: debugParams || undefined });
      this.#configure();
    },
    setMockDataVisible: (isVisible: boolean) => {
      this.#showsExamples = isVisible;
      this.#configure();
    },
  };

  override init(): void {
    super.init();
    this.#use("counter", (origin) => this.#reportErrors(`${origin}/clicks/click`));
    this.onDestroy(typingPause.track());
    // The check goes both ways: onboardings can ask whether promotions are on screen, and
    // #canClaimExclusiveUi asks whether onboardings have claimed the page.
    this.#onboardings?.registerExclusiveUiBlocker(() => !promosOnScreen.isEmpty);
    // The immediate run supplies the first configuration; without it, nothing would be requested
    // until the region changed.
    reaction(
      () => this.#tld,
      () => this.#configure(),
      { fireImmediately: true },
    );
  }

  /** The user's region, or that of the web page. */
  get #tld(): string {
    // The fallback is the last label of the host name: one ending in ".co.uk" gives "uk".
    // Splitting yields at least one part, so the assertion holds.
    return editorSettings.values.tld ?? location.hostname.split(".").at(-1)!;
  }

  /** The data for all promotions. Observable. */
  get host(): PromoHost {
    const { selection, shouldShow } = promoQueueService;
    return {
      ...this.#who,
      project: this.#settings.project,
      tld: this.#tld,
      isTouch: this.#platform === "touch",
      isActive: shouldShow,
      isEdgeTaken: sidebarStore.sidebarData !== undefined,
      translations: selection.translations,
      imageStore: selection.imageStore,
      userData: this.#userData,
      urls: this.#urls,
      sendMetric: this.#count,
      onError: this.#reportError,
    };
  }

  #configure(): void {
    const select = this.#showsExamples ? selectExamples : this.#select;
    if (!select) return;
    const { appName, exps } = appSettings();
    const { cellaroVersion, debugParams } = this.devtools;
    // Only string ids are sent: ["a", 7] becomes ["a"]. If none remain, spreading the length 0
    // adds nothing, and params has no testIds key.
    const testIds = exps.filter((id) => typeof id === "string");
    promoQueueService.configure({
      select,
      params: {
        app: `${appName}s`,
        cellaroVersion,
        lang: this.#who.lang,
        tld: this.#tld,
        ...(debugParams && { debugParams }),
        ...(testIds.length && { testIds }),
      },
      canClaimExclusiveUi: this.#canClaimExclusiveUi,
      canShow: this.#canShow,
    });
  }

  /**
   * Allows the claim if there are no onboardings, as the optional chain then gives undefined.
   */
  readonly #canClaimExclusiveUi = () => !this.#onboardings?.hasClaimedExclusiveUi;

  /**
   * The queue service applies this before it chooses one promotion per format, so one that can't
   * be shown here doesn't take the place of another.
   */
  readonly #canShow = (promo: SelectedPromo) => {
    const registry = this.#platform === "touch" ? mobileRegistry : desktopRegistry;
    return (
      promo.format in registry &&
      !formHasNoReceiver(promo, { platform: this.#platform, urls: this.#urls, uid: this.#who.uid })
    );
  };

  readonly #count = (...path: string[]) => {
    if (staticSettingsStore.values.metricsEnabled === false) return;
    this.#counter?.push(formatCounterLine("flyerbox.metric", { "-path": JSON.stringify(path) }));
  };

  /** Starts to report errors to the counter. */
  #reportErrors(clicks: string): void {
    // The assertion relies on init calling this through #use("counter"), the same setting under
    // which #errors is created.
    const errors = this.#errors!;
    const { uid, lang, platform } = this.#who;
    const { project: service } = this.#settings;
    const reqid = crypto.randomUUID();
    const who = { platform, project: "flyerbox", version: "unknown" };
    errors.initErrors({
      ...who,
      clicks,
      reqid,
      env: "production",
      loggedin: uid !== "",
      page: location.pathname,
      additional: { uid, lang, service },
      unhandledRejection: true,
      filters: ignoredErrorPatterns,
    });
    this.onDestroy(errors);
    const page = globalThis as { __RUM_CONFIG?: RumConfig };
    // The page's own configuration must be read before it is replaced below; otherwise initRum
    // would run each time, with the values set here.
    if (page.__RUM_CONFIG) initRum(page.__RUM_CONFIG, clicks);
    // Used by scripts that are loaded later.
    page.__RUM_CONFIG = { ...who, uid, service, locale: lang, requestId: reqid, lmenv: "production" };
  }

  readonly #reportError: PromoHost["onError"] = (error, info) => {
    const { uid, lang, platform } = this.#who;
    const { project: service } = this.#settings;
    const where = { type: "error-boundary", source: "flyerbox", method: "componentDidCatch", level: "error" } as const;
    this.#errors?.logError({ ...where, service, additional: { ...info, uid, lang, platform } }, error);
  };

  /**
   * Creates the client of a service. Returns `undefined` if the operator's settings have no valid address for it;
   * promotions work without it.
   */
  #use<Result>(name: keyof PromotionSettings, use: (origin: string) => Result): Result | undefined {
    // A missing address is skipped silently. An invalid one, or a callback that throws, is logged,
    // and the caller gets undefined too, hence the optional chaining on the clients.
    const origin = this.#settings[name];
    if (!origin) return undefined;
    try {
      return use(validateCloudApiOrigin(origin));
    } catch (error) {
      logger.warn(`Promotions do without their service "${name}"`, "service", { error });
    }
  }
}

export const promoRuntime = service(PromoRuntime);

/** Returns an empty string for users who aren't signed in. */
function userId(): string {
  const { session } = editingSession.store;
  // Anonymous sessions count as signed out. Otherwise wopiUserId wins if present, and a userId of
  // 42 becomes "42".
  return session && !session.anonymous ? (session.wopiUserId ?? `${session.userId}`) : "";
}
