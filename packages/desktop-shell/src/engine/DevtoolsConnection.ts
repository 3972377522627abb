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

/** The line to a browser: JSON texts over two pipes that no other program can reach, each ended by a zero byte. */
export class DevtoolsConnection {
  /** Speaks with the browser itself; every page has a session of its own. */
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
    // The browser has ended; its process says so too.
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
 * Numbers the questions of all sessions. The browser answers one to a page that has just closed without saying whose it
 * was, which would pass for its answer to a question of its own with the same number.
 */
let lastId = 0;

/** A conversation with the browser or one of its pages. */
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

  /** Rejects when the browser refuses, and when the page goes before it has answered. */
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

  /** For what needs no answer, and may come to nothing because the page has gone. */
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

  /** Gives up what hasn't been answered, as when a page's process has ended. */
  abandon(): void {
    for (const { reject } of this.#answers.values()) reject(new Error("The page has gone"));
    this.#answers.clear();
  }
}
