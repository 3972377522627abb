import { dates } from "./dates/dates.ts";
import { workdays } from "./dates/workdays.ts";
import type { ContextualBody, FunctionBody, FunctionFamily } from "./FunctionBody.ts";
import { rounding } from "./rounding.ts";

const families: readonly FunctionFamily[] = [dates, rounding, workdays];

const plain = new Map<string, FunctionBody>();
const contextual = new Map<string, ContextualBody>();
for (const family of families) {
  for (const [name, body] of Object.entries(family.plain ?? {})) plain.set(name, body);
  for (const [name, body] of Object.entries(family.contextual ?? {})) contextual.set(name, body);
}

/** What works a function out, in the form in which all get the context. */
export function bodyOf(name: string): ContextualBody | undefined {
  const body = plain.get(name);
  return contextual.get(name) ?? (body && ((_context, ...values) => body(...values)));
}
