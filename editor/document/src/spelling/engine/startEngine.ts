/*
 * Runs the engine in a web worker and turns its messages into promises. A call takes the next
 * number, keeps its resolvers in `waiting` and posts a request; the response with the same number
 * settles it. After a stop or a worker error, `failure` rejects the pending calls and also later
 * ones.
 */
import { type Resolvers, withResolvers } from "@zorvy/utils";
import type { EngineRequest, EngineResponse, SpellcheckEngine } from "./SpellcheckEngine.ts";

export interface EngineClient extends SpellcheckEngine {
  /** Stops the engine. Pending calls are rejected. */
  stop(): void;
}

/** Starts the engine in a web worker. */
export function startEngine(): EngineClient {
  const worker = new Worker(new URL("./worker.ts", import.meta.url), { type: "module", name: "spellchecking" });
  const waiting = new Map<number, Resolvers<any>>();
  let lastId = 0;
  let failure: Error | undefined;

  function stop(reason = "The spelling engine was stopped"): void {
    worker.terminate();
    // The first failure is kept, so a later `stop()` doesn't hide the message of the worker's
    // error.
    failure ??= new Error(reason);
    for (const { reject } of waiting.values()) reject(failure);
    waiting.clear();
  }

  const ask =
    (operation: keyof SpellcheckEngine) =>
    (...args: unknown[]) => {
      // A terminated worker never responds, so without this the promise would stay pending
      // forever.
      if (failure) return Promise.reject(failure);
      const answer = withResolvers<any>();
      waiting.set(++lastId, answer);
      worker.postMessage({ id: lastId, operation, args } satisfies EngineRequest);
      return answer.promise;
    };

  worker.onmessage = ({ data: { id, result, error } }: MessageEvent<EngineResponse>) => {
    if (error) waiting.get(id)?.reject(new Error(error));
    else waiting.get(id)?.resolve(result);
    waiting.delete(id);
  };
  worker.onerror = (event) => {
    event.preventDefault();
    stop(event.message || "The spelling engine can't be loaded");
  };
  return {
    init: ask("init"),
    setLang: ask("setLang"),
    spell: ask("spell"),
    suggest: ask("suggest"),
    addWord: ask("addWord"),
    stop,
  };
}
