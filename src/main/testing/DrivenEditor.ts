/*
 * Lets scripts question an editor's renderer: a request is posted as a message inside the page,
 * and its answer is the message that names the request's id.
 */
import { TestApiRequest } from "@zorvy/constants";
import type { Window } from "@zorvy/desktop-shell";
import { DrivenWindow } from "./DrivenWindow.ts";

/** The window of an editor with the renderer's test API. */
export class DrivenEditor extends DrivenWindow {
  #requests = 0;

  /** Resolves when the bars are complete, so that no control moves afterwards. */
  static async of<Driven extends DrivenEditor>(
    this: new (
      window: Window,
    ) => Driven,
    { window }: DrivenWindow,
  ): Promise<Driven> {
    const driven = new this(window);
    await driven.find("[role=menubar]");
    await driven.ask(TestApiRequest.InitDebugService);
    return driven;
  }

  async ask<Answer = unknown>(event: TestApiRequest, payload?: unknown): Promise<Answer> {
    const id = `${Date.now()}-${this.#requests++}`;
    // Listens before posting, so that no answer is missed. The listener also receives the request
    // itself and other messages, and skips them because they don't answer this id.
    const { json, error } = await this.evaluate<{ json?: string; error?: string }>(`new Promise((resolve) => {
      const receive = ({ data }) => {
        if (data?.payload?.answers !== "${id}") return;
        removeEventListener("message", receive);
        resolve(data.payload);
      };
      addEventListener("message", receive);
      postMessage(${JSON.stringify({ event, payload, id })});
    })`);
    if (error) throw new Error(error);
    return json && JSON.parse(json);
  }
}
