import type * as v from "valibot";
import type { AnswerFormat, HttpMethod, QueryValues } from "../routes/Route.ts";

/** What a single call may choose for itself. */
export interface RequestOptions<Format extends AnswerFormat | undefined = AnswerFormat | undefined> {
  format?: Format;
  signal?: AbortSignal;
  /** The request goes on when the page is closed. Browsers do that only for small ones. */
  keepalive?: boolean;
}

/** One call of a route. */
export interface SessionRequest extends RequestOptions {
  path: string;
  /** The path with its placeholders, which names the request in the log: the path itself leads to the document. */
  route: string;
  method: HttpMethod;
  body?: unknown;
  type?: "application/json" | "multipart/form-data";
  query?: QueryValues;
  schema?: v.GenericSchema;
}
