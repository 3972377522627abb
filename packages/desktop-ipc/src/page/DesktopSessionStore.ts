import { Destroyable, logger, observable, reaction, service } from "@zorvy/signals";
import { pictureType } from "@zorvy/utils";
import { registerHandlers } from "../endpoints/endpointTable.ts";
import type { AuthState, DesktopSession } from "../payloads/desktopSession.ts";
import type { desktopSessionChannels, imageChannels } from "../tables/sharedChannels.ts";
import { pageConnection } from "./bindPageTable.ts";

type Api = ReturnType<typeof desktopSessionChannels> & ReturnType<typeof imageChannels>;

/** The signed-in user, as sent by the main process to every window. */
export class DesktopSessionStore extends Destroyable {
  @observable.ref accessor snapshot: DesktopSession | undefined;
  /** The address of the user's picture, after it was loaded. */
  @observable.ref accessor avatar: string | undefined;
  /** Whether the session failed to load and hasn't arrived since. */
  @observable.ref accessor failed = false;
  #api: Api | undefined;
  /** Identifies the latest load. Failures of earlier ones are ignored. */
  #request = 0;

  /** `undefined` until the main process has responded. */
  get auth(): AuthState | undefined {
    return this.snapshot?.auth;
  }

  get phase(): "error" | "loading" | "ready" {
    if (this.failed) return "error";
    return this.snapshot ? "ready" : "loading";
  }

  /** The account of the signed-in user, or `undefined`. */
  get profile() {
    return this.auth?.kind === "authenticated" ? this.auth.profile : undefined;
  }

  /** The numeric id of the account, for services that need it, or `null`. */
  get userId(): number | null {
    const id = Number(this.profile?.id);
    return Number.isSafeInteger(id) && id > 0 ? id : null;
  }

  /**
   * Subscribes to changes and loads the session. Resolves when that has succeeded or failed. Must only be called once.
   */
  connect(api: Api): Promise<void> {
    this.#api = api;
    const removeHandlers = registerHandlers(api, {
      DesktopSessionChanged: (snapshot, ok) => {
        this.#apply(snapshot);
        return ok();
      },
    });
    this.onDestroy(removeHandlers);
    this.onDestroy(pageConnection.onReconnected(() => this.reload()));
    this.runInDestroyScope(() =>
      reaction(
        () => this.profile?.avatarUrl,
        (address) => this.#showAvatar(api, address),
      ),
    );
    return this.reload();
  }

  /** Loads the session again. */
  async reload(): Promise<void> {
    if (!this.#api || this.destroyed) return;
    const request = ++this.#request;
    this.failed = false;
    const fail = (details: Parameters<typeof logger.warn>[2]) => {
      if (request === this.#request && !this.destroyed) this.failed = !this.snapshot;
      logger.warn("Failed to load the desktop session", "desktop", details);
    };
    try {
      const answer = await this.#api.GetDesktopSessionSnapshot.ask();
      if (answer.ok) this.#apply(answer.payload);
      else fail({ additional: { reason: answer.error } });
    } catch (error) {
      fail({ error });
    }
  }

  /** Snapshots can arrive out of order. */
  #apply(snapshot: DesktopSession): void {
    if (this.snapshot && snapshot.revision <= this.snapshot.revision) return;
    this.snapshot = snapshot;
    this.failed = false;
  }

  async #showAvatar({ FetchImage }: Api, address: string | undefined): Promise<void> {
    if (this.avatar) URL.revokeObjectURL(this.avatar);
    this.avatar = undefined;
    const answer = address ? await FetchImage.ask(address).catch(() => undefined) : undefined;
    if (!answer?.ok || address !== this.profile?.avatarUrl) return;
    this.avatar = URL.createObjectURL(
      new Blob([answer.payload as Uint8Array<ArrayBuffer>], { type: pictureType(answer.payload) }),
    );
  }
}

export const desktopSessionStore = service(DesktopSessionStore);
