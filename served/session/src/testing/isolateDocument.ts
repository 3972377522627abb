import type { OfflineDocument } from "@zorvy/session-client";

/** Wraps a document so that each access runs with the services of its own web page. */
export function isolateDocument(
  run: <Result>(work: () => Result) => Result,
  document: OfflineDocument,
): OfflineDocument {
  return new Proxy(document, {
    get(_, key) {
      const value = run(() => Reflect.get(document, key));
      return typeof value === "function" ? (...args: unknown[]) => run(() => value.apply(document, args)) : value;
    },
  });
}
