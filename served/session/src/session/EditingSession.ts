import {
  accessRenewal,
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
  type SyncPage,
} from "@zorvy/session-client";
import { Initable, logger, observable, reaction, service } from "@zorvy/signals";
import { isPlainObject, VError } from "@zorvy/utils";
import { createPageClient } from "../settings/createPageClient.ts";
import { staticSettingsStore } from "../settings/StaticSettingsStore.ts";
import { CheckingRequester } from "./CheckingRequester.ts";

/** What a user can be allowed to do with a document. */
export type Right = "edit" | "view" | "download";

/**
 * The page's place in an editing session, and its ways to the server. Everything that talks with the server takes them
 * from here.
 */
export class EditingSession extends Initable {
  readonly store = new SessionStore();
  /** What the user may do, as the server has said it last. */
  @observable.ref accessor permissions: Readonly<Record<string, unknown>> | undefined;
  /** Who is there, as the server lists them. */
  @observable.ref accessor users: readonly SessionUser[] = [];
  readonly scheduler = new SendScheduler(
    () => ({ ...defaultSendPace, ...staticSettingsStore.values.sendLimits }),
    () => this.store.sessionId,
  );
  readonly client: SessionApiClient;
  readonly requester: SessionRequester;
  readonly push: PushSocket;
  /** Keeps the document equal with those of the others; there once that is loaded. */
  @observable.ref accessor sync: SyncClient | undefined;

  constructor() {
    super();
    const tokenProvider = () => this.store.token;
    const renewal = createPageClient({ tokenProvider });
    const renewAccess = accessRenewal(renewal, this.store, (permissions) => this.setPermissions(permissions));
    this.client = createPageClient({ tokenProvider, renewAccess });
    this.requester = new CheckingRequester(
      this.store,
      this.client,
      () => this.requestPath,
      this.scheduler,
      () => this.store.sessionId,
    );
    this.push = new PushSocket({
      subscribe: async () => {
        const { pellix } = this.store;
        // Signatures run out, so each is used once.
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
   * Under what this browser keeps what hasn't been sent. Another user of the same browser must not send it as theirs.
   */
  get unsentKey(): string {
    const { resourceUrl, session } = this.store;
    const owner = session?.anonymous ? undefined : session?.wopiUserId;
    return resourceUrl && owner ? `${resourceUrl}#${owner}` : (resourceUrl ?? "");
  }

  /** Until the server has said something, nothing is forbidden. */
  may(right: Right): boolean {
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

  /** Gets a new place in the document's session, or in the one that has followed. */
  async reconnect(): Promise<void> {
    const { token, resourceType: type } = this.store;
    const answer = await this.client.session.reconnect(this.requestPath, { token, type });
    if (!answer) throw new VError("The server's answer is empty");
    const { join, ttl, ...access } = answer;
    this.store.setAccess({ ...access, session: join, tokenTtl: ttl });
    this.setPermissions(join.permissions);
  }

  /** Begins to exchange edits for a document that has everything up to the cursor. Resolves when it has caught up. */
  async exchange(document: SharedDocument, page: SyncPage, cursor: SyncCursor): Promise<void> {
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

  /** An answer without any says nothing about them. */
  setPermissions(permissions: unknown): void {
    if (isPlainObject(permissions)) this.permissions = permissions;
  }
}

export const editingSession = service(EditingSession);

/** An address still names the document when the session in it can't be read. The page then asks for a place there. */
function readAddress(): SessionStartParameters {
  try {
    return readSessionStartParameters();
  } catch {
    // The error may quote the session, with what opens the push channel.
    logger.warn("The session in the page's address can't be read", "network");
    const query = new URLSearchParams(location.search);
    query.delete("json");
    return readSessionStartParameters(`${query}`);
  }
}
