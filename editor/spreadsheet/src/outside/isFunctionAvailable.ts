import { AI_FUNCTION, functionNamed } from "@zorvy/formulas";
import { externalValueProvider } from "./externalValueProvider.ts";

/** Whether a function can be offered. Some need a server, which isn't part of every build. */
export function isFunctionAvailable(name: string): boolean {
  return !!externalValueProvider.current || !["IMPORTRANGE", AI_FUNCTION].includes(functionNamed(name, "en") ?? "");
}
