import { service } from "./service.ts";

/** Counts events in documents. Does nothing by default; a renderer may override it with a class that records them. */
export class Metrics {
  count(..._args: unknown[]): void {}

  aggregate(_name: string, ..._labels: unknown[]): void {}

  flush(): void {}
}

export const metrics = service(Metrics);
