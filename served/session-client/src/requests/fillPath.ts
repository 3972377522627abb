import { PersistentNetworkError } from "../errors/NetworkError.ts";

export type PathValues = Readonly<Record<string, string | number>>;

/**
 * Inserts values into the path of a route. Some of them come from the address of the web page, and must not redirect a
 * request, which includes the user's token. Therefore everything is escaped except the slashes in `requestPath`.
 */
export function fillPath(route: string, values: PathValues): string {
  return route.replace(/\{(\w+)\}/g, (_, name: string) => {
    const value = String(values[name] ?? "").toWellFormed();
    const steps = name === "requestPath" ? value.split("/") : [value];
    if (!value || steps.some((step) => step === "." || step === "..")) {
      throw new PersistentNetworkError(`Unusable ${name} in a request`);
    }
    return steps.map(encodeURIComponent).join("/");
  });
}
