import { TestApiRequest } from "@zorvy/constants";
import { Initable, service } from "@zorvy/signals";
import { actionTable } from "../actions/ActionTable.ts";
import type { Feature } from "../Feature.ts";
import { whenComponentsAreRendered } from "../rendering/lazyComponent.ts";

/** The requests of automated tests that an editor supports. */
export interface TestApi {
  /** The handlers by request. Their results must be JSON values. */
  readonly handlers: { readonly [Request in TestApiRequest]?: (payload: any) => unknown };
  /** Resolves when the current state of the document is displayed. Called before and after each request. */
  whenShown?(): Promise<void>;
}

/** The requests that every editor supports. */
const common: TestApi["handlers"] = {
  [TestApiRequest.ListActions]: () =>
    // Other actions need options, which their own controls provide.
    actionTable.actions
      .filter((action) => (action.label || action.keys) && actionTable.isEnabled(action))
      .map(({ name }) => name),
  [TestApiRequest.RunAction](wanted: string) {
    actionTable.run(actionTable.actions.find(({ name }) => name === wanted)!, "Shortcut");
    return whenComponentsAreRendered();
  },
};

/** A request of a test. The response has the same id. */
interface TestApiMessage {
  readonly event: TestApiRequest;
  readonly payload?: unknown;
  readonly id: unknown;
}

/** Loads the test API when a script in the same window requests it. Until then, no request is handled. */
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
