/*
 * Connects a conversion worker to its parent process: messages attach or detach a page, stop a
 * command or run one, and reports go back the same way. Commands may overlap, so answers and stops
 * are matched by id.
 */
import type { OpeningEncoding, WorkerReport, WorkerRequest } from "@zorvy/desktop-ipc";
import type { WorkerParent } from "@zorvy/desktop-shell";
import { ConversionWorker } from "./ConversionWorker.ts";

const SIGN_OF_LIFE_MS = 10_000;

/** Runs a conversion worker in the current process. `afterWork` is called after each command and answer. */
export function serveConversion(parent: WorkerParent, afterWork?: () => void): void {
  const worker = new ConversionWorker();
  const report = (message: WorkerReport) => parent.postMessage(message);
  // Holds the running commands only. A stop for an id that has already finished finds nothing and
  // has no effect.
  const stops = new Map<number, AbortController>();

  parent.on("message", async ({ data, ports: [port] }) => {
    const request = data as WorkerRequest;
    if (request.method === "disconnect") worker.detachPage();
    else if (request.method === "attach") {
      const { generation } = request;
      // The generation is captured per attachment, so a late loss is reported for the page it
      // concerns, not for its successor.
      const onLost = () => report({ detached: generation });
      const onOpeningEncoded = (openingEncoded: OpeningEncoding) => report({ openingEncoded, generation });
      if (port) worker.attachPage(port, { onLost, onAnswered: afterWork, onOpeningEncoded });
      else onLost();
    } else if (request.method === "stop") stops.get(request.id)?.abort();
    else {
      const { id, method, input } = request;
      const stop = new AbortController();
      stops.set(id, stop);
      const signs = setInterval(() => report({ isWorking: true }), SIGN_OF_LIFE_MS);
      const result = await worker.run(method, input, stop.signal);
      stops.delete(id);
      clearInterval(signs);
      report({ id, result });
      afterWork?.();
    }
  });
  // A running save is still completed. After that, nothing keeps the process running.
  parent.on("disconnect", () => worker.detachPage());
}
