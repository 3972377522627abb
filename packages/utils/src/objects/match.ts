type Class<T> = abstract new (...args: any[]) => T;

/** A class matches its instances, any other function is called as a test, and any other value matches itself. */
type Pattern<V> = Class<unknown> | ((value: V) => boolean) | V;

type Matched<V, P> = P extends Class<infer T> ? T : P extends (value: any) => value is infer T ? T : V;

/** The cases of a `match`. The first case that matches gives the result, which is `null` if none does. */
export interface Matcher<V, R> {
  readonly result: R;
  case<P extends Pattern<V>, A>(pattern: P, handler: (value: Matched<V, P>) => A): Matcher<V, R | A>;
  otherwise<A>(handler: (value: V) => A): { result: Exclude<R, null> | A };
}

/** Chooses a handler by the kind of a value: `match(x).case(Date, f).case(5, g).otherwise(h).result`. */
export function match<V>(value: V): Matcher<V, null> {
  const unmatched: Matcher<V, any> = {
    result: null,
    case: (pattern: unknown, handler: (value: any) => unknown) =>
      applies(pattern, value) ? matched(handler(value)) : unmatched,
    otherwise: (handler) => ({ result: handler(value) }),
  };
  return unmatched;
}

function matched(result: unknown): Matcher<any, any> {
  const matcher: Matcher<any, any> = { result, case: () => matcher, otherwise: () => ({ result }) };
  return matcher;
}

function applies(pattern: unknown, value: unknown): boolean {
  if (typeof pattern !== "function") return pattern === value;
  // Only classes have a `prototype` that isn't writable.
  const isClass = Object.getOwnPropertyDescriptor(pattern, "prototype")?.writable === false;
  return isClass ? value instanceof pattern : pattern(value) === true;
}
