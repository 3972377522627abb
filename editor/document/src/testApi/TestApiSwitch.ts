import { TestApiRequest } from "@zorvy/constants";
import { Initable, service } from "@zorvy/signals";

/** A request of a test. The answer names it by its id. */
export interface TestApiMessage {
  readonly event: TestApiRequest;
  readonly payload?: any;
  readonly id: unknown;
}

/** Loads the test API when a script in the page itself asks for it. Until then nothing of it runs, and no request is answered. */
export class TestApiSwitch extends Initable {
  #api: Promise<{ answer(message: TestApiMessage): Promise<void> }> | undefined;

  override init(): void {
    super.init();
    const receive = ({ source, data }: MessageEvent) => {
      if (source !== window || data?.id === undefined) return;
      if (data.event === TestApiRequest.InitDebugService) {
        this.#api ??= import("./TestApi.ts").then(({ testApi }) => testApi);
      }
      void this.#api?.then((api) => api.answer(data));
    };
    window.addEventListener("message", receive);
    this.onDestroy(() => window.removeEventListener("message", receive));
  }
}

export const testApiSwitch = service(TestApiSwitch);
