import type { Readable, Writable } from "node:stream";
import type { ProtocolMapping } from "devtools-protocol/types/protocol-mapping.js";

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;

interface Message {
  id?: number;
  method?: keyof Events;
  params?: any;
  result?: any;
  error?: { message: string };
  sessionId?: string;
}

/**
 * The debugging connection with a browser: JSON messages over two pipes that no other program can access, separated by
 * zero bytes.
 */
export class DevtoolsConnection {
  /** The session of the browser itself. Every page has its own session. */
  readonly browser: DevtoolsSession;
  readonly #sessions = new Map<string | undefined, DevtoolsSession>();
  readonly #output: Writable;
  #unfinished: Buffer[] = [];

  constructor(input: Readable, output: Writable) {
    this.#output = output;
    this.browser = this.openSession();
    input.on("data", (chunk: Buffer) => this.#read(chunk));
    input.on("close", () => {
      for (const session of this.#sessions.values()) session.end();
    });
    // The browser has ended, which its process reports as well.
    output.on("error", () => {});
  }

  openSession(id?: string): DevtoolsSession {
    const session = new DevtoolsSession((message) => this.#output.write(`${JSON.stringify(message)}\0`), id);
    this.#sessions.set(id, session);
    return session;
  }

  closeSession(id: string): void {
    this.#sessions.get(id)?.end();
    this.#sessions.delete(id);
  }

  #read(chunk: Buffer): void {
    let start = 0;
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      this.#unfinished.push(chunk.subarray(start, end));
      const message: Message = JSON.parse(Buffer.concat(this.#unfinished).toString());
      this.#unfinished = [];
      start = end + 1;
      this.#sessions.get(message.sessionId)?.receive(message);
    }
    if (start < chunk.length) this.#unfinished.push(chunk.subarray(start));
  }
}

/**
 * The last id in all sessions. Ids must not repeat between sessions: if a page has just closed, the browser's response
 * to its request lacks the session, and would be taken for a response to the browser's own session.
 */
let lastId = 0;

/** The debugging session of the browser or of a page. */
export class DevtoolsSession {
  readonly #write: (message: object) => void;
  readonly #id: string | undefined;
  readonly #answers = new Map<number, { resolve: (result: any) => void; reject: (error: Error) => void }>();
  readonly #listeners = new Map<keyof Events, ((params: any) => void)[]>();
  #ended = false;

  constructor(write: (message: object) => void, id?: string) {
    this.#write = write;
    this.#id = id;
  }

  /** Rejects if the browser refuses the request, and if the page closes before it has responded. */
  ask<Name extends keyof Commands>(
    method: Name,
    params?: Commands[Name]["paramsType"][0],
  ): Promise<Commands[Name]["returnType"]> {
    if (this.#ended) return Promise.reject(new Error("The page has gone"));
    const id = ++lastId;
    return new Promise((resolve, reject) => {
      this.#answers.set(id, { resolve, reject });
      this.#write({ id, method, params, sessionId: this.#id });
    });
  }

  /** Sends a request without waiting for the response. Failures are ignored, as the page may have closed. */
  tell<Name extends keyof Commands>(method: Name, params?: Commands[Name]["paramsType"][0]): void {
    this.ask(method, params).catch(() => {});
  }

  on<Name extends keyof Events>(method: Name, listener: (params: Events[Name][0]) => void): void {
    this.#listeners.set(method, [...(this.#listeners.get(method) ?? []), listener]);
  }

  receive({ id, method, params, result, error }: Message): void {
    if (method) {
      for (const listener of this.#listeners.get(method) ?? []) listener(params);
      return;
    }
    const answer = this.#answers.get(id!);
    this.#answers.delete(id!);
    if (error) answer?.reject(new Error(error.message));
    else answer?.resolve(result);
  }

  end(): void {
    this.#ended = true;
    this.abandon();
  }

  /** Rejects all pending requests, for example after the page's process has ended. */
  abandon(): void {
    for (const { reject } of this.#answers.values()) reject(new Error("The page has gone"));
    this.#answers.clear();
  }
}
