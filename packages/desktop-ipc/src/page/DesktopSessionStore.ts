import { Destroyable, logger, observable, reaction, service } from "@zorvy/signals";
import { pictureType } from "@zorvy/utils";
import { registerHandlers } from "../endpoints/endpointTable.ts";
import type { AuthState, DesktopSession } from "../payloads/desktopSession.ts";
import type { desktopSessionChannels, imageChannels } from "../tables/sharedChannels.ts";
import { pageConnection } from "./bindPageTable.ts";

type Api = ReturnType<typeof desktopSessionChannels> & ReturnType<typeof imageChannels>;

/** Knows who is signed in, as the main process tells every window. */
export class DesktopSessionStore extends Destroyable {
  @observable.ref accessor snapshot: DesktopSession | undefined;
  /** The address of the user's picture, once the page has it. */
  @observable.ref accessor avatar: string | undefined;
  /** Whether the main process couldn't say who is signed in, and hasn't since. */
  @observable.ref accessor failed = false;
  #api: Api | undefined;
  /** Counts the loads, of which only the latest can fail. */
  #request = 0;

  /** Nothing until the main process has answered. */
  get auth(): AuthState | undefined {
    return this.snapshot?.auth;
  }

  get phase(): "error" | "loading" | "ready" {
    if (this.failed) return "error";
    return this.snapshot ? "ready" : "loading";
  }

  /** The account of the user who is signed in. */
  get profile() {
    return this.auth?.kind === "authenticated" ? this.auth.profile : undefined;
  }

  /** The account's number, for services that know users by it. Null for an account that has none. */
  get userId(): number | null {
    const id = Number(this.profile?.id);
    return Number.isSafeInteger(id) && id > 0 ? id : null;
  }

  /** Begins to follow the main process. Settles when that has answered, or can't. Call it once. */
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

  /** Asks the main process once more. */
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

  /** Snapshots overtake each other. */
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
