/*
 * Maps the method and path of a request to a route name and its decoded values. Paths below a
 * known document are first rewritten to start with the route template's own document prefix, so
 * that a document path with slashes can't disturb the comparison step by step.
 */
import { DOCUMENT_PATH, type Route } from "../routes/Route.ts";
import { routes, type SessionRouteName } from "../routes/routes.ts";

export interface FoundRoute {
  readonly name: SessionRouteName | "readiness" | "version";
  readonly values: Readonly<Record<string, string>>;
}

const allRoutes = Object.entries<Route>({ ...routes.session, ...routes.readiness, ...routes.admin });

/**
 * Finds the route of a request. `documentPaths` are the existing documents, because a request path may contain slashes.
 */
export function findRoute(method: string, path: string, documentPaths: Iterable<string>): FoundRoute | undefined {
  // The empty path comes last and stands for no document: only then is the request path compared
  // unchanged.
  for (const requestPath of [...documentPaths, ""]) {
    const place = `/session/main/${requestPath.split("/").map(encodeURIComponent).join("/")}`;
    // For the document "a/b", "/session/main/a/b/x" becomes DOCUMENT_PATH followed by "/x".
    const rest = requestPath && path.startsWith(`${place}/`) ? DOCUMENT_PATH + path.slice(place.length) : path;
    if (requestPath && rest === path) continue;
    for (const [name, route] of allRoutes) {
      const values = route.method === method ? match(route.path, rest) : undefined;
      if (values) return { name: name as FoundRoute["name"], values: { ...values, requestPath } };
    }
  }
  return undefined;
}

function match(template: string, path: string): Record<string, string> | undefined {
  const steps = path.split("/");
  const names = template.split("/");
  if (steps.length !== names.length) return undefined;
  const values: Record<string, string> = {};
  for (const [index, name] of names.entries()) {
    const step = steps[index]!;
    if (name === step) continue;
    if (!name.startsWith("{")) return undefined;
    // A template step "{key}" and the path step "a%20b" give the value "a b" under "key".
    values[name.slice(1, -1)] = decodeURIComponent(step);
  }
  return values;
}
