import { TestApiRequest } from "@zorvy/constants";
import { Initable, service } from "@zorvy/signals";
import { actionTable } from "../actions/ActionTable.ts";
import type { Feature } from "../Feature.ts";
import { whenComponentsAreShown } from "../rendering/lazyComponent.ts";

/** What an editor does for tests. */
export interface TestApi {
  /** By the requests that it knows. They answer what survives JSON. */
  readonly handlers: { readonly [Request in TestApiRequest]?: (payload: any) => unknown };
  /** Waits until the page shows the document as it is. That comes before and after each request. */
  whenShown?(): Promise<void>;
}

/** What every editor answers. */
const common: TestApi["handlers"] = {
  [TestApiRequest.ListActions]: () =>
    // The others have to be told more, by controls of their own.
    actionTable.actions
      .filter((action) => (action.label || action.keys) && actionTable.isEnabled(action))
      .map(({ name }) => name),
  [TestApiRequest.RunAction](wanted: string) {
    actionTable.run(actionTable.actions.find(({ name }) => name === wanted)!, "Shortcut");
    return whenComponentsAreShown();
  },
};

/** A request of a test. The answer names it by its id. */
interface TestApiMessage {
  readonly event: TestApiRequest;
  readonly payload?: unknown;
  readonly id: unknown;
}

/**
 * Loads a test API when a script in the page itself asks for it. Until then nothing of it runs, and no request is
 * answered.
 */
export function testApiFeature(load: () => Promise<{ testApi: TestApi }>): Feature {
  class TestApiSwitch extends Initable {
    #loading: ReturnType<typeof load> | undefined;

    override init(): void {
      super.init();
      const receive = ({ source, data }: MessageEvent) => {
        if (source !== window || data?.id === undefined) return;
        if (data.event === TestApiRequest.InitDebugService) this.#loading ??= load();
        void this.#loading?.then(({ testApi }) => answer(testApi, data));
      };
      window.addEventListener("message", receive);
      this.onDestroy(() => window.removeEventListener("message", receive));
    }
  }
  return { services: [service(TestApiSwitch)] };
}

async function answer({ handlers, whenShown }: TestApi, { event, payload, id }: TestApiMessage): Promise<void> {
  const handle = handlers[event] ?? common[event];
  if (!handle) return;
  let outcome: object;
  try {
    await whenShown?.();
    outcome = { json: JSON.stringify(await handle(payload)) };
    await whenShown?.();
  } catch (error) {
    outcome = { error: String(error) };
  }
  const name = event === TestApiRequest.DocumentGetDrawings ? TestApiRequest.DocumentSendDrawings : event;
  window.postMessage({ event: name, payload: { answers: id, ...outcome } }, location.origin);
}
