import type { QueryValues, Route } from "../routes/Route.ts";
import { fillPath, type PathValues } from "./fillPath.ts";
import type { RequestOptions, SessionRequest } from "./SessionRequest.ts";

/** Creates a request from a route and the arguments of its method. The last argument may be `RequestOptions`. */
export function describeRequest(route: Route, args: readonly unknown[]): SessionRequest {
  const { method, path, inputs, answer } = route;
  const values: Record<string, unknown> = {};
  for (const [index, input] of inputs.entries()) values[typeof input === "string" ? input : input.kind] = args[index];
  const request: SessionRequest = {
    path: fillPath(path, values as PathValues),
    route: path,
    method,
    query: values.query as QueryValues | undefined,
    ...(typeof answer === "string" ? { format: answer } : { schema: answer }),
    ...(args[inputs.length] as RequestOptions | undefined),
  };
  if ("form" in values) return { ...request, body: values.form, type: "multipart/form-data" };
  if (!("json" in values)) return request;
  // A GET request has no body, so the fields are sent in the query.
  if (method === "GET") return { ...request, query: queryOf(values.json) };
  return { ...request, body: values.json, type: "application/json" };
}

function queryOf(body: unknown): QueryValues {
  const entries = Object.entries((body ?? {}) as Record<string, unknown>);
  return Object.fromEntries(
    entries.map(([name, value]) => [name, typeof value === "object" ? JSON.stringify(value) : String(value)]),
  );
}
