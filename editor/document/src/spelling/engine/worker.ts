/*
 * Lets one engine answer the requests posted to this worker. Responses repeat the request's id,
 * and errors are sent as text.
 */
import { HunspellEngine } from "./HunspellEngine.ts";
import type { EngineRequest, EngineResponse } from "./SpellcheckEngine.ts";

const engine = new HunspellEngine();
const answer = (message: EngineResponse) => postMessage(message);

addEventListener("message", ({ data: { id, operation, args } }: MessageEvent<EngineRequest>) => {
  (engine[operation] as (...args: unknown[]) => Promise<unknown>)(...args).then(
    (result) => answer({ id, result }),
    (error) => answer({ id, error: String(error) }),
  );
});
