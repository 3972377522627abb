import { PersistentNetworkError } from "../errors/NetworkError.ts";

export type PathValues = Readonly<Record<string, string | number>>;

/**
 * Puts values into a route's path. They come from the page's address among others, and must not lead a request, which
 * carries the user's token, to another place: only the slashes of a request path stay what they are.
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
