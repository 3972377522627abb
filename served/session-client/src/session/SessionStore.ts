import { action, observable } from "@zorvy/signals";
import type { PushParameters, SessionRecord } from "../routes/responses.ts";
import type { SessionStartParameters } from "./readSessionStartParameters.ts";

/** New access to the session, which the server grants after a reconnect or for an expired token. */
export interface SessionAccess {
  readonly session: SessionRecord;
  readonly token: string;
  /** `undefined` if the server hasn't sent it. */
  readonly tokenTtl: number | undefined;
  readonly requestPath: string;
}

/** The session of the web page, with its credentials. */
export class SessionStore {
  /** The current session, without the data that is stored in separate properties. */
  @observable.ref accessor session: SessionRecord | undefined;
  /** The parameters for subscribing to the push channel. */
  @observable.ref accessor pellix: PushParameters | undefined;
  @observable.ref accessor token = "";
  /** The expiry of the token, in milliseconds since 1970. */
  @observable.ref accessor tokenTtl: number | undefined;
  /** Identifies the document in every request. */
  @observable.ref accessor requestPath: string | undefined;
  @observable.ref accessor resourceType: string | undefined;
  @observable.ref accessor resourceName: string | undefined;
  @observable.ref accessor resourceUrl: string | undefined;
  /** The current timeline of the document's history, or -1 if it isn't known yet. */
  @observable.ref accessor timeline = -1;
  @observable.ref accessor mode: string | undefined;
  @observable.ref accessor uiLocale: string | undefined;
  @observable.ref accessor regionalSettings: string | undefined;
  /** The id of the switch to this session, or `undefined` if the web page was opened with it. */
  @observable.ref accessor reinitializationId: string | undefined;

  get isSessionInitialized(): boolean {
    return this.session !== undefined;
  }

  get sessionId(): string | undefined {
    return this.session?.sessionId;
  }

  get userId(): number | undefined {
    return this.session?.userId;
  }

  /** Sets the parameters of a new or replaced session. */
  @action applyInitParams(parameters: SessionStartParameters, reinitializationId?: string): void {
    const { session, accessTokenTtl, mode: _, ...fields } = parameters;
    Object.assign(this, fields);
    this.tokenTtl = accessTokenTtl;
    this.timeline = -1;
    this.mode = "WOPI_EDIT";
    this.reinitializationId = reinitializationId;
    if (session) this.setSession(withoutPermissions(session));
    else this.session = this.pellix = this.resourceName = undefined;
  }

  /** Another session has another timeline, which isn't known yet. */
  @action setSession({ pellix, resourceName, ...session }: SessionRecord): void {
    if (session.sessionId !== this.sessionId) this.timeline = -1;
    this.session = session;
    this.pellix = pellix;
    this.resourceName = resourceName;
  }

  @action setAccess({ session, token, tokenTtl, requestPath }: SessionAccess): void {
    this.setSession(withoutPermissions(session));
    this.token = token;
    this.tokenTtl = tokenTtl;
    this.requestPath = requestPath;
  }
}

/** The permissions are stored in `EditingSession`. */
function withoutPermissions({ permissions: _, ...session }: SessionRecord): SessionRecord {
  return session;
}
