import type * as v from "valibot";

export type HttpMethod = "GET" | "POST" | "PUT" | "HEAD" | "OPTIONS";

/** How an answer is handed on: its value, its bytes, or the response itself. */
export type AnswerFormat = "json" | "blob" | "raw";

export type QueryValues = Readonly<Record<string, string | number | boolean | undefined>>;

/** A body of JSON. The shape is only for the compiler. */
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

/** What an operation takes, one for each argument. */
export type RouteInput = keyof PlainInputs | JsonInput<any>;

type ArgumentOf<Input> =
  Input extends JsonInput<infer Body> ? Body : Input extends keyof PlainInputs ? PlainInputs[Input] : never;
export type ArgumentsOf<Inputs extends readonly RouteInput[]> = { [Index in keyof Inputs]: ArgumentOf<Inputs[Index]> };

/** What a route answers: something of this shape, or whatever it is in this format. */
export type AnswerKind = AnswerFormat | v.GenericSchema;

export type AnswerOf<Kind> = Kind extends "blob"
  ? Blob
  : Kind extends "raw"
    ? Response
    : Kind extends v.GenericSchema
      ? v.InferOutput<Kind> | undefined
      : any;

/** One thing that a server can be asked. */
export interface Route<Inputs extends readonly RouteInput[] = readonly RouteInput[], Answer = AnswerKind> {
  readonly method: HttpMethod;
  /** With the names of its values in braces. */
  readonly path: string;
  readonly inputs: Inputs;
  readonly answer: Answer;
}

export const json = <Body = unknown>(): JsonInput<Body> => ({ kind: "json" });

export function route<const Inputs extends readonly RouteInput[], Answer extends AnswerKind = "json">(
  method: HttpMethod,
  path: string,
  inputs: Inputs,
  answer = "json" as Answer,
): Route<Inputs, Answer> {
  return { method, path, inputs, answer };
}

export const DOCUMENT_PATH = "/session/main/{requestPath}";

/** A route of one document, which takes its request path first. */
export function documentRoute<const Inputs extends readonly RouteInput[] = [], Answer extends AnswerKind = "json">(
  method: HttpMethod,
  path: string,
  inputs = [] as unknown as Inputs,
  answer = "json" as Answer,
): Route<readonly ["requestPath", ...Inputs], Answer> {
  return route(method, DOCUMENT_PATH + path, ["requestPath", ...inputs] as const, answer);
}
