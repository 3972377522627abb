import { action, observable } from "@zorvy/signals";
import type { PushParameters, SessionRecord } from "../routes/answers.ts";
import type { SessionStartParameters } from "./readSessionStartParameters.ts";

/** New access to the session, as the server gives it after a break or for a token that has run out. */
export interface SessionAccess {
  readonly session: SessionRecord;
  readonly token: string;
  /** Nothing when the server hasn't said it. */
  readonly tokenTtl: number | undefined;
  readonly requestPath: string;
}

/** The session that the page belongs to, and what opens it. */
export class SessionStore {
  /** The page's place in its session, without what has a field of its own. */
  @observable.ref accessor session: SessionRecord | undefined;
  /** With what to listen for the others' changes. */
  @observable.ref accessor pellix: PushParameters | undefined;
  @observable.ref accessor token = "";
  /** The token's last moment, in milliseconds since the epoch. */
  @observable.ref accessor tokenTtl: number | undefined;
  /** Names the document in every request. */
  @observable.ref accessor requestPath: string | undefined;
  @observable.ref accessor resourceType: string | undefined;
  @observable.ref accessor resourceName: string | undefined;
  @observable.ref accessor resourceUrl: string | undefined;
  /** The line of the document's history; -1 until the server has said so. */
  @observable.ref accessor timeline = -1;
  @observable.ref accessor mode: string | undefined;
  @observable.ref accessor uiLocale: string | undefined;
  @observable.ref accessor regionalSettings: string | undefined;
  /** The change of session by which this one has come; none when the page was opened with it. */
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

  /** Begins with what the page was opened with, or is to go on with. */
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

  /** A record with another session has a timeline of its own, which isn't known yet. */
  @action setSession({ pellix, resourceName, ...session }: SessionRecord): void {
    if (session.sessionId !== this.sessionId) this.timeline = -1;
    this.session = session;
    this.pellix = pellix;
    this.resourceName = resourceName;
  }

  /** Takes over new access as one change. */
  @action setAccess({ session, token, tokenTtl, requestPath }: SessionAccess): void {
    this.setSession(withoutPermissions(session));
    this.token = token;
    this.tokenTtl = tokenTtl;
    this.requestPath = requestPath;
  }
}

/** The user's rights have a store of their own. */
function withoutPermissions({ permissions: _, ...session }: SessionRecord): SessionRecord {
  return session;
}
