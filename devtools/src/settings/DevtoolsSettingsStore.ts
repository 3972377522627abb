import { type Answer, bindPageTable, pageConnection, registerHandlers, releaseChannelTable } from "@zorvy/desktop-ipc";
import {
  applySurfaceChanges,
  type DevtoolsChange,
  type DevtoolsState,
  devtoolsChannels,
  isDevtoolsChange,
} from "@zorvy/desktop-ipc/devtools";
import { action, computed, Initable, logger, observable, service } from "@zorvy/signals";
import { devtoolsLogger } from "../diagnostics/DevtoolsLogger.ts";

/** The settings of the developer tools, which the main process keeps for all windows. */
export class DevtoolsSettingsStore extends Initable {
  /** `undefined` until the main process has answered. */
  @observable.ref accessor snapshot: DevtoolsState | undefined;
  @observable.ref accessor error: string | undefined;
  /** Changes that the main process hasn't confirmed yet, oldest first. */
  @observable.ref accessor #pending: readonly DevtoolsChange[] = [];
  #sending: Promise<unknown> = Promise.resolve();

  /** The channels to the main process, which some plugins use as well. */
  constructor(readonly api = bindPageTable(devtoolsChannels())) {
    super();
  }

  /** Whether the developer tools are switched on. */
  @computed get preferencesReady(): boolean {
    return this.snapshot?.settings.enabled ?? false;
  }

  /** The values that the developer tools have stored for this kind of window, with pending changes applied. */
  @computed get preferences(): Readonly<Record<string, unknown>> {
    if (!this.snapshot) return {};
    const { settings, surface } = this.snapshot;
    const changes = this.#pending.flatMap((change) => (change.kind === "surface" ? change.changes : []));
    return changes.length ? applySurfaceChanges(settings.surfaces[surface], changes) : settings.surfaces[surface];
  }

  /** A message for the developer if settings can't be loaded or stored. */
  get problem(): string | undefined {
    return this.snapshot?.loadError ?? this.error;
  }

  override init(): void {
    super.init();
    this.onDestroy(() => releaseChannelTable(this.api));
    registerHandlers(this.api, {
      Changed: (snapshot, ok) => {
        this.#accept(snapshot);
        return ok();
      },
    });
    this.onDestroy(pageConnection.onReconnected(() => void this.load()));
    void this.load();
  }

  async load(): Promise<boolean> {
    const fail = (complaint: string, error: unknown) => {
      if (this.destroyed) return false;
      this.error = complaint;
      devtoolsLogger.report("enabled-state-load-failed", error);
      return false;
    };
    try {
      const answer = await this.api.Connect.ask();
      if (answer.ok) return this.#accept(answer.payload);
      const complaint = "Не удалось загрузить настройки DevTools.";
      return fail(complaint, new Error(complaint, { cause: answer.error }));
    } catch (error) {
      return fail("Не удалось подключиться к DevTools.", error);
    }
  }

  /** Sends a change after the previous ones. Returns whether it was stored. */
  async change(change: DevtoolsChange): Promise<boolean> {
    if (!this.snapshot || this.destroyed || !isDevtoolsChange(change)) return false;
    this.#pending = [...this.#pending, change];
    const sent = this.#sending.then(() => this.#send(change));
    this.#sending = sent;
    return sent;
  }

  /** Resets all settings of all windows. */
  async reset(): Promise<boolean> {
    if (this.#pending.length) return false;
    return this.#take(this.api.Reset.ask(), "Не удалось сбросить настройки.");
  }

  /** Switches the developer tools on or off in all windows. */
  setEnabled(enabled: boolean): Promise<boolean> {
    return this.#take(this.api.SetEnabled.ask(enabled), "Не удалось сохранить настройку. Повторите изменение.");
  }

  async #send(change: DevtoolsChange): Promise<boolean> {
    if (this.destroyed) return false;
    const isStored = await this.#take(
      this.api.Change.ask(change),
      "Не удалось сохранить настройку. Повторите изменение.",
    );
    this.#pending = this.#pending.slice(1);
    return isStored;
  }

  async #take(asked: Promise<Answer<DevtoolsState>>, complaint: string): Promise<boolean> {
    try {
      const answer = await asked;
      if (answer.ok) return this.#accept(answer.payload);
      logger.warn(complaint, "devtools", { additional: { reason: answer.error } });
    } catch (error) {
      if (this.destroyed) return false;
      logger.warn(complaint, "devtools", { error });
    }
    this.error = complaint;
    return false;
  }

  /** Answers and notifications can arrive out of order. Returns false if this store is destroyed. */
  @action #accept(snapshot: DevtoolsState): boolean {
    if (this.destroyed) return false;
    if (this.snapshot && snapshot.revision < this.snapshot.revision) return true;
    this.snapshot = snapshot;
    devtoolsLogger.clear({ code: "enabled-state-load-failed" });
    this.error = undefined;
    return true;
  }
}

export const devtoolsSettingsStore = service(DevtoolsSettingsStore);
