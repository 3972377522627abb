import { randomUUID } from "node:crypto";
import { sleep } from "@zorvy/utils";
import type { PushConnection } from "../push/PushSocket.ts";
import type { PushNotification } from "../push/readPushFrame.ts";
import { createSessionApiClient, type SessionApiClient } from "../requests/SessionApiClient.ts";
import type { ExportFormat, RelayBody, UpdatePayload } from "../routes/inputs.ts";
import type { AssetCheckResult, PushContent, PushParameters, SessionRecord, SessionUser } from "../routes/responses.ts";
import { connectInMemory, type Peer } from "./connectInMemory.ts";
import { createSessionHandlers, permissionsOf, type RouteHandlers } from "./createSessionHandlers.ts";
import { findRoute } from "./findRoute.ts";
import { type NetworkTroubleOptions, NetworkTroubles } from "./NetworkTroubles.ts";
import { type Receipt, StoredDocument } from "./StoredDocument.ts";
import { TestErrorResponse } from "./TestErrorResponse.ts";
import type { TestRequest, TestUser } from "./TestRequest.ts";

interface Access {
  readonly document: StoredDocument;
  readonly user: TestUser;
  expiresAt: number;
}

/** A connected push channel. */
interface Listener extends Peer {
  readonly document: StoredDocument;
  readonly user: TestUser;
  stopPings(): void;
}

export interface SavedDocument extends Pick<StoredDocument, "files" | "assets"> {
  /** The kind of document, as sent by the web page. */
  resourceType: string;
  isComplete: boolean;
}

/** The data that a web page needs to open a document. */
export interface JoinedSession {
  token: string;
  /** The expiry of the token. */
  ttl: number;
  requestPath: string;
  session: SessionRecord;
}

/** Routes that accept an expired token and return a new one. */
const RENEWING_ROUTES = new Set(["retryAuth", "reconnect"]);
/** The request path of web pages in the viewer. It refers to the document of the token. */
const VIEWER_PATH = "pgr";
const THREE_HOURS = 10_800_000;

/**
 * A fake server for editing sessions. It checks tokens, numbers bundles, stores each transmission once and notifies the
 * other users. It doesn't merge edits. It runs in the process of the test, which can therefore control the time.
 * `listenOnLoopback` makes it available to real windows.
 *
 *     const server = new TestSessionServer({ seed: 1, oneIn: 5, maxDelay: 50 });
 *     server.addDocument("contracts/lease.docx");
 * const { token, requestPath, session } = server.join("contracts/lease.docx", { id: 1, name: "Anna", canEdit: true });
 *     const client = server.clientOf(token);
 */
export class TestSessionServer {
  origin = "http://session.localhost";
  readonly documents = new Map<string, StoredDocument>();
  /** The copies of documents that web pages have uploaded, by token. */
  readonly copies = new Map<string, SavedDocument>();
  /** The handlers by route. Tests can add and replace them. */
  readonly handlers: RouteHandlers = createSessionHandlers(this);
  /** Handles requests outside of the routes, such as those for the files of the web page. */
  serve: (request: Request) => Response | Promise<Response> = () => new Response(null, { status: 404 });
  /**
   * Checks a picture immediately. If it returns `undefined`, the test reports the result later with
   * `reportCheckResult`.
   */
  judge: (picture: Blob) => AssetCheckResult["status"] | undefined = () => "SAFE";
  /** Creates the file of an export. */
  makeExport: (document: StoredDocument, format: ExportFormat) => Promise<Blob> = async () => new Blob(["%PDF-1.4"]);
  /** The current settings for all web pages. */
  staticSettings: object | undefined;
  /** The names of the requested routes, oldest first. */
  readonly asked: string[] = [];
  readonly troubles: NetworkTroubles | undefined;
  /** The interval of pings over the push channel, in milliseconds. */
  pingInterval = 10_000;
  readonly #accesses = new Map<string, Access>();
  readonly #signatures = new Map<string, { document: StoredDocument; user: TestUser }>();
  readonly #listeners = new Set<Listener>();

  constructor(troubles?: NetworkTroubleOptions) {
    this.troubles = troubles && new NetworkTroubles(troubles);
  }

  addDocument(requestPath: string): StoredDocument {
    const document = new StoredDocument(requestPath);
    this.documents.set(requestPath, document);
    return document;
  }

  join(requestPath: string, user: TestUser): JoinedSession {
    const document = this.documents.get(requestPath)!;
    const token = randomUUID();
    const ttl = Date.now() + THREE_HOURS;
    this.#accesses.set(token, { document, user, expiresAt: ttl });
    const session = {
      sessionId: document.session.sessionId,
      userId: user.id,
      sessionIndex: document.sessions.length - 1,
      anonymous: user.isGuest === true,
      sessionInitialized: true,
      wopiUserId: String(user.id),
      resourceName: document.resourceName,
      permissions: permissionsOf(user),
      pellix: this.pushParametersOf(document, user),
    };
    return { token, ttl, requestPath, session };
  }

  /** Returns a client for a web page in this process. */
  clientOf(token: string): SessionApiClient {
    return createSessionApiClient({ baseUrl: this.origin, customFetch: this.fetch, tokenProvider: () => token });
  }

  /** Lets all tokens expire. They can still be exchanged for new ones. */
  expireTokens(): void {
    for (const access of this.#accesses.values()) access.expiresAt = 0;
  }

  /** Continues the document in a new session, and closes the push channels of the old one. */
  startSession(requestPath: string): void {
    this.documents.get(requestPath)!.startSession();
    this.closeSockets(requestPath);
  }

  /** Closes the push channels of a document, either of all users or of a single one. */
  closeSockets(requestPath: string, userId?: number): void {
    for (const listener of this.#listeners) {
      const isMeant = userId === undefined || listener.user.id === userId;
      if (isMeant && listener.document.requestPath === requestPath) this.#close(listener);
    }
  }

  pushParametersOf(document: StoredDocument, user: TestUser): PushParameters {
    const sign = randomUUID();
    this.#signatures.set(sign, { document, user });
    return { url: this.origin, service: "zorvy", user: String(user.id), sign, ts: String(Date.now()) };
  }

  /** Returns the connected users, and `asking`. */
  usersOf(document: StoredDocument, ...asking: TestUser[]): SessionUser[] {
    const present = [...this.#listeners].filter((listener) => listener.document === document);
    const users = new Set([...present.map(({ user }) => user), ...asking]);
    return [...users].map(listed);
  }

  /**
   * Stores a bundle unless it is stored already, and notifies all users. Returns `undefined` if the number of the
   * bundle is taken.
   */
  store(
    { document, user }: TestRequest,
    payload: UpdatePayload,
    isNumbered: boolean,
    compressed: boolean,
    relay?: RelayBody,
  ): Receipt | undefined {
    if (!user.canEdit) throw new TestErrorResponse(403);
    if (!payload.transmissionId || !Array.isArray(payload.bundle)) throw new TestErrorResponse(400);
    const receipt = document.receiptOf(payload);
    if (receipt) return receipt;
    const { sessionId } = document.session;
    if (isNumbered && (payload.sessionId ?? sessionId) !== sessionId) return undefined;
    if (isNumbered && payload.bundleId !== document.lastBundleId + 1) return undefined;
    const { id, bundle, timeline, transmissionId } = document.store(payload, user.id, compressed);
    const edits = compressed ? { compressed } : { bundle };
    const content = { sessionId, bundleId: id, timeline, transmissionId, ...edits };
    this.#push(
      document,
      relay
        ? { type: "exchange", userId: user.id, bundle: content, relay: { message: { ...relay.message } } }
        : { type: "update", userId: user.id, ...content },
    );
    return document.receiptOf(payload);
  }

  /** Reports the result of checking a picture. */
  reportCheckResult(document: StoredDocument, id: string, status: AssetCheckResult["status"]): void {
    document.assets.get(id)!.status = status;
    const [index, userId] = id.split(":").reverse().map(Number);
    this.notify(document, "ASSET_VERIFIER", { index, userId, status });
  }

  relay(document: StoredDocument, user: TestUser, { message, targetUserId }: RelayBody): void {
    const content: PushContent = { type: "relay", userId: user.id, message: { ...message } };
    this.#push(document, content, ({ id }) => id !== user.id && (targetUserId ?? id) === id);
  }

  /** Replaces `fetch` in a web page. */
  readonly fetch: typeof fetch = async (input, init) => {
    const request = new Request(input, init);
    const answer = this.answer(request);
    // The server handles the request even if the web page aborts it.
    const aborted = new Promise<never>((_, reject) =>
      request.signal.addEventListener("abort", () => reject(request.signal.reason), { once: true }),
    );
    const response = await Promise.race([answer, aborted]);
    if (!response) throw new TypeError("Failed to fetch");
    return response;
  };

  /** Replaces `new WebSocket` in a web page. */
  readonly openSocket = (url: string): PushConnection => connectInMemory((peer) => this.listen(url, peer));

  /** Returns the response to a request, or `undefined` if the connection should break. */
  async answer(request: Request): Promise<Response | undefined> {
    const user = this.#accesses.get(tokenOf(request))?.user;
    // Only requests to the session are disturbed, because a web page can't handle it if its own files don't load.
    const isDisturbed = user && new URL(request.url).pathname.startsWith("/session/");
    const { trouble, delay = 0 } = (isDisturbed && this.troubles?.ofRequest(user.id)) || {};
    if (trouble === "loseRequest") return undefined;
    if (trouble === "delayRequest") await sleep(delay);
    if (trouble === 429) return refuse(new TestErrorResponse(429), { "retry-after": "0" });
    if (trouble === 503) return refuse(new TestErrorResponse(503));
    const copy = trouble === "double" ? request.clone() : undefined;
    const response = await this.#respond(request);
    if (copy) await this.#respond(copy);
    if (trouble === "delayAnswer") await sleep(delay);
    return trouble === "loseAnswer" ? undefined : response;
  }

  /** Subscribes a client with an address of the push channel. Returns a function to call when the connection ends. */
  listen(address: string, peer: Peer): () => void {
    const sign = new URL(address).searchParams.get("sign") ?? "";
    const signed = this.#signatures.get(sign);
    if (!signed) {
      peer.send(JSON.stringify({ operation: "pellixws-error" }));
      peer.close();
      return () => {};
    }
    const { document } = signed;
    const ping = () => {
      const { session, lastBundleId } = document;
      peer.send(JSON.stringify({ operation: "ping", sessionId: session.sessionId, lastBundleId }));
    };
    const timer = setInterval(ping, this.pingInterval);
    const listener = { ...signed, ...peer, stopPings: () => clearInterval(timer) };
    const isThere = this.#isThere(listener);
    this.#listeners.add(listener);
    peer.send(JSON.stringify({ operation: "subscribed" }));
    if (!isThere) this.#tellOthers(listener, { type: "userAdded", user: listed(listener.user) });
    return () => this.#forget(listener);
  }

  async #respond(request: Request): Promise<Response> {
    try {
      const value = await this.#answerTo(request);
      return value instanceof Response ? value : respond(200, value ?? {});
    } catch (error) {
      if (error instanceof TestErrorResponse) return refuse(error);
      throw error;
    }
  }

  async #answerTo(request: Request): Promise<unknown> {
    const { pathname, searchParams } = new URL(request.url);
    const found = findRoute(request.method, pathname, [...this.documents.keys(), VIEWER_PATH]);
    if (!found) return this.serve(request);
    this.asked.push(found.name);
    if (found.name === "readiness" || found.name === "version") return {};
    if (found.name === "getStaticSettings") return this.staticSettings ?? new Response(null, { status: 404 });
    const access = this.#accesses.get(tokenOf(request));
    if (!access) throw new TestErrorResponse(401, { persistentError: true });
    if (access.expiresAt <= Date.now() && !RENEWING_ROUTES.has(found.name)) throw new TestErrorResponse(401);
    const { document, user } = access;
    const { requestPath, ...values } = found.values;
    if (requestPath && ![document.requestPath, VIEWER_PATH].includes(requestPath)) throw new TestErrorResponse(403);
    const answer = this.handlers[found.name];
    if (!answer) throw new TestErrorResponse(404);
    return answer({ document, user, values, query: Object.fromEntries(searchParams), body: await bodyOf(request) });
  }

  #push(document: StoredDocument, content: PushContent, isMeant?: (user: TestUser) => boolean): void {
    this.notify(document, "SESSION", content, isMeant);
  }

  /** Sends a message of a service to the users of a document, or only to those that `isMeant` selects. */
  notify(
    document: StoredDocument,
    operation: "SESSION" | PushNotification["operation"],
    content: object,
    isMeant: (user: TestUser) => boolean = () => true,
  ): void {
    const frame = JSON.stringify({ operation, message: JSON.stringify(content) });
    for (const listener of this.#listeners) {
      if (listener.document !== document || !isMeant(listener.user)) continue;
      const { trouble, delay = 0 } = this.troubles?.ofPush(listener.user.id) ?? {};
      if (trouble === "close") this.#close(listener);
      else if (trouble === "delay") setTimeout(() => listener.send(frame), delay);
      else if (trouble !== "lose") listener.send(frame);
      if (trouble === "double") listener.send(frame);
    }
  }

  #close(listener: Listener): void {
    this.#forget(listener);
    listener.close();
  }

  #forget(listener: Listener): void {
    listener.stopPings();
    const isKnown = this.#listeners.delete(listener);
    const { id: userId } = listener.user;
    if (isKnown && !this.#isThere(listener)) this.#tellOthers(listener, { type: "userRemoved", userId });
  }

  /** Whether the user has a push channel to the document in any tab. */
  #isThere({ document, user }: Listener): boolean {
    return [...this.#listeners].some((other) => other.document === document && other.user.id === user.id);
  }

  #tellOthers({ document, user }: Listener, content: PushContent): void {
    this.#push(document, content, ({ id }) => id !== user.id);
  }
}

function listed({ id, name, isGuest = false }: TestUser): SessionUser {
  return { id, wopiUserId: String(id), name, anonymous: isGuest };
}

function tokenOf(request: Request): string {
  const header = request.headers.get("authorization")?.replace("Bearer ", "");
  return header ?? new URL(request.url).searchParams.get("token") ?? "";
}

async function bodyOf(request: Request): Promise<unknown> {
  const type = request.headers.get("content-type") ?? "";
  if (type.startsWith("multipart/")) return request.formData();
  const text = await request.text();
  return text ? JSON.parse(text) : undefined;
}

function respond(status: number, value: unknown, headers?: Record<string, string>): Response {
  const date = new Date().toUTCString();
  return Response.json(value, { status, headers: { date, ...headers } });
}

function refuse({ status, body }: TestErrorResponse, headers?: Record<string, string>): Response {
  return respond(status, body, headers);
}
