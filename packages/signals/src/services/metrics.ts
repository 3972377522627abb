import { service } from "./service.ts";

/** Counts what happens in documents. It records nothing; a page may override it with a class that does. */
export class Metrics {
  count(..._args: unknown[]): void {}

  aggregate(_name: string, ..._labels: unknown[]): void {}

  flush(): void {}
}

export const metrics = service(Metrics);
