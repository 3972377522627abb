import type * as v from "valibot";

export type HttpMethod = "GET" | "POST" | "PUT" | "HEAD" | "OPTIONS";

/** The form in which a response is returned: its JSON value, a blob, or the response itself. */
export type ResponseFormat = "json" | "blob" | "raw";

export type QueryValues = Readonly<Record<string, string | number | boolean | undefined>>;

/** A JSON body. `shape` only exists for type inference. */
export interface JsonInput<Body> {
  readonly kind: "json";
  readonly shape?: Body;
}

interface PlainInputs {
  requestPath: string;
  key: string;
  index: number;
  token: string;
  form: FormData;
  query: QueryValues;
}

/** The type of each argument of a method. */
export type RouteInput = keyof PlainInputs | JsonInput<any>;

type ArgumentOf<Input> =
  Input extends JsonInput<infer Body> ? Body : Input extends keyof PlainInputs ? PlainInputs[Input] : never;
export type ArgumentsOf<Inputs extends readonly RouteInput[]> = { [Index in keyof Inputs]: ArgumentOf<Inputs[Index]> };

/** The content of a response: a schema that validates its JSON, or a format. */
export type ResponseKind = ResponseFormat | v.GenericSchema;

export type ResponseOf<Kind> = Kind extends "blob"
  ? Blob
  : Kind extends "raw"
    ? Response
    : Kind extends v.GenericSchema
      ? v.InferOutput<Kind> | undefined
      : any;

/** A route of the server. */
export interface Route<Inputs extends readonly RouteInput[] = readonly RouteInput[], Answer = ResponseKind> {
  readonly method: HttpMethod;
  /** The path, with placeholders in braces. */
  readonly path: string;
  readonly inputs: Inputs;
  readonly answer: Answer;
}

export const jsonInput = <Body = unknown>(): JsonInput<Body> => ({ kind: "json" });

export function route<const Inputs extends readonly RouteInput[], Answer extends ResponseKind = "json">(
  method: HttpMethod,
  path: string,
  inputs: Inputs,
  answer = "json" as Answer,
): Route<Inputs, Answer> {
  return { method, path, inputs, answer };
}

export const DOCUMENT_PATH = "/session/main/{requestPath}";

/** Creates a route for a document, whose first argument is the request path. */
export function documentRoute<const Inputs extends readonly RouteInput[] = [], Answer extends ResponseKind = "json">(
  method: HttpMethod,
  path: string,
  inputs = [] as unknown as Inputs,
  answer = "json" as Answer,
): Route<readonly ["requestPath", ...Inputs], Answer> {
  return route(method, DOCUMENT_PATH + path, ["requestPath", ...inputs] as const, answer);
}
