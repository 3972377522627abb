/*
 * Keeps the user's own list of services in step with the session and settings. A reaction watches
 * the context; each real change aborts the previous request, clears the data and starts a new
 * request. Readers see `undefined` until a list with services has arrived, and also after a
 * failure.
 */
import { FeatureFlagKey } from "@zorvy/constants";
import { editorSettings, featureFlags } from "@zorvy/editor-shared";
import { appSettings, editingSession } from "@zorvy/session-editor";
import { action, Initable, logger, observable, reaction, service } from "@zorvy/signals";
import { logBarError } from "../counter/logBarError.ts";
import { validateInitData } from "./InitData.ts";
import type { SmartServicesData } from "./parseSmartServicesResponse.ts";
import { requestSmartServices, type SmartServicesContext } from "./requestSmartServices.ts";

/** Loads the user's own list of services. */
export class SmartServicesStore extends Initable {
  /** `undefined` if there is no list. */
  @observable.ref accessor data: SmartServicesData | undefined;
  /**
   * The first controller belongs to no request. It lets `#reset` abort without checking whether
   * there is one.
   */
  #request = new AbortController();

  constructor(
    private readonly readContext = readSmartServicesContext,
    private readonly load = requestSmartServices,
  ) {
    super();
  }

  override init(): void {
    super.init();
    // `readContext` returns a new object each time, so comparing by identity would repeat the
    // request for the same user.
    const equals = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);
    reaction(this.readContext, (context) => void this.#refresh(context), { fireImmediately: true, equals });
    this.onDestroy(() => this.#reset());
  }

  /** Ignores the response if the context has changed since then. */
  async #refresh(context: SmartServicesContext | undefined): Promise<void> {
    // This comes before the check of the context, so that signing out also removes the previous
    // user's list.
    const { signal } = this.#reset();
    if (!context) return;
    try {
      const data = await this.load(context, signal);
      // Aborting doesn't guarantee that `load` rejects, so a late result has to be discarded here
      // too.
      if (!signal.aborted) this.#accept(data);
    } catch {
      if (!signal.aborted) logger.warn("Smart services initialization failed; keeping the existing menu", "service");
    }
  }

  @action #accept(data: SmartServicesData): void {
    // Validated before it is stored: if this throws, `data` stays `undefined` and `#refresh` logs
    // a warning.
    validateInitData(data, logBarError);
    this.data = data.services?.length ? data : undefined;
  }

  @action #reset(): AbortController {
    this.#request.abort();
    this.data = undefined;
    return (this.#request = new AbortController());
  }
}

export const smartServicesStore = service(SmartServicesStore);

/** Returns `undefined` if the operator has no server for this, or the user isn't signed in. */
function readSmartServicesContext(): SmartServicesContext | undefined {
  const { origin, domain = "" } = appSettings().services?.menu ?? {};
  const { session } = editingSession.store;
  const isOn = featureFlags.isOn(FeatureFlagKey.SMART_SERVICES_DROPDOWN);
  if (!isOn || !origin || !session || session.anonymous) return undefined;
  // The first `uid` that is present is used. The `tld` is an empty string if neither the host nor
  // the operator gives a domain.
  return { origin, uid: session.wopiUserId ?? session.userId, tld: editorSettings.values.tld ?? domain };
}
