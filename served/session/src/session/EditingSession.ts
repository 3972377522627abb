import {
  createAccessRenewal,
  defaultSendPace,
  PushSocket,
  readSessionStartParameters,
  runtimeSessionInitialization,
  SendScheduler,
  type SessionApiClient,
  type SessionRequester,
  type SessionStartParameters,
  SessionStore,
  type SessionUser,
  type SharedDocument,
  SyncClient,
  type SyncCursor,
  type SyncPageApi,
} from "@zorvy/session-client";
import { Initable, logger, observable, reaction, service } from "@zorvy/signals";
import { isPlainObject, VError } from "@zorvy/utils";
import { createPageClient } from "../settings/createPageClient.ts";
import { staticSettingsStore } from "../settings/StaticSettingsStore.ts";
import { ValidatingRequester } from "./ValidatingRequester.ts";

/** What a user can be permitted to do with a document. */
export type Right = "edit" | "view" | "download";

/**
 * The editing session that the web page has joined, and its connections to the server. All code that communicates with
 * the server uses them.
 */
export class EditingSession extends Initable {
  readonly store = new SessionStore();
  /** The user's permissions from the latest response of the server. */
  @observable.ref accessor permissions: Readonly<Record<string, unknown>> | undefined;
  /** The users in the session, as listed by the server. */
  @observable.ref accessor users: readonly SessionUser[] = [];
  readonly scheduler = new SendScheduler(
    () => ({ ...defaultSendPace, ...staticSettingsStore.values.sendLimits }),
    () => this.store.sessionId,
  );
  readonly client: SessionApiClient;
  readonly requester: SessionRequester;
  readonly push: PushSocket;
  /** Keeps the document in sync with the other users. `undefined` until the document has loaded. */
  @observable.ref accessor sync: SyncClient | undefined;

  constructor() {
    super();
    const tokenProvider = () => this.store.token;
    const renewal = createPageClient({ tokenProvider });
    const renewAccess = createAccessRenewal(renewal, this.store, (permissions) => this.setPermissions(permissions));
    this.client = createPageClient({ tokenProvider, renewAccess });
    this.requester = new ValidatingRequester(
      this.store,
      this.client,
      () => this.requestPath,
      this.scheduler,
      () => this.store.sessionId,
    );
    this.push = new PushSocket({
      subscribe: async () => {
        const { pellix } = this.store;
        // A signature expires, so each is used only once.
        this.store.pellix = undefined;
        const parameters = pellix ?? (await this.client.session.pellixSecretSign(this.requestPath));
        return { ...parameters!, sessionId: this.store.sessionId };
      },
      get cursor() {
        return editingSession.sync?.cursor ?? { sessionId: undefined, lastBundleId: 0 };
      },
    });
  }

  get requestPath(): string {
    return this.store.requestPath ?? "";
  }

  /**
   * The key under which this browser stores unsent edits. It includes the user, so that another user of the same
   * browser doesn't send them as their own.
   */
  get unsentKey(): string {
    const { resourceUrl, session } = this.store;
    const owner = session?.anonymous ? undefined : session?.wopiUserId;
    return resourceUrl && owner ? `${resourceUrl}#${owner}` : (resourceUrl ?? "");
  }

  /** Everything is permitted until the server has sent permissions. */
  hasRight(right: Right): boolean {
    return !this.permissions || this.permissions[right] === true;
  }

  override init(): void {
    super.init();
    const change = runtimeSessionInitialization.consume();
    const parameters = change?.params ?? readAddress();
    this.store.applyInitParams(parameters, change?.transactionId);
    this.setPermissions(parameters.session?.permissions);
    this.scheduler.runInit();
    this.onDestroy(this.scheduler);
    this.onDestroy(this.push);
  }

  /** Joins the document's session again, or the session that has replaced it. */
  async reconnect(): Promise<void> {
    const { token, resourceType: type } = this.store;
    const answer = await this.client.session.reconnect(this.requestPath, { token, type });
    if (!answer) throw new VError("The server's answer is empty");
    const { join, ttl, ...access } = answer;
    this.store.setAccess({ ...access, session: join, tokenTtl: ttl });
    this.setPermissions(join.permissions);
  }

  /** Starts to exchange edits for a document that includes all edits up to `cursor`. Resolves when it is up to date. */
  async exchange(document: SharedDocument, page: SyncPageApi, cursor: SyncCursor): Promise<void> {
    const sync = new SyncClient(document, page, this.requester);
    this.onDestroy(sync);
    sync.runInit();
    this.sync = sync;
    this.onDestroy(this.push.onContent(sync.receive));
    this.onDestroy(this.push.onMissed(() => void sync.catchUp()));
    this.push.connect();
    const followPlace = () =>
      reaction(
        () => `${this.store.sessionId} ${this.store.userId}`,
        () => this.push.resubscribe(),
      );
    this.runInDestroyScope(followPlace);
    await sync.start(cursor);
  }

  /** A response without permissions leaves them as they are. */
  setPermissions(permissions: unknown): void {
    if (isPlainObject(permissions)) this.permissions = permissions;
  }
}

export const editingSession = service(EditingSession);

/**
 * If the session in the address is malformed, the rest of the address still identifies the document, and the web page
 * joins its session with `reconnect`.
 */
function readAddress(): SessionStartParameters {
  try {
    return readSessionStartParameters();
  } catch {
    // Don't log the error: it may quote the session, which includes the credentials of the push channel.
    logger.warn("The session in the page's address can't be read", "network");
    const query = new URLSearchParams(location.search);
    query.delete("json");
    return readSessionStartParameters(`${query}`);
  }
}
