import type * as v from "valibot";
import type { HttpMethod, QueryValues, ResponseFormat } from "../routes/Route.ts";

/** The options of a single call. */
export interface RequestOptions<Format extends ResponseFormat | undefined = ResponseFormat | undefined> {
  format?: Format;
  signal?: AbortSignal;
  /** Whether the request continues after the web page is closed. Browsers only support that for small requests. */
  keepalive?: boolean;
}

/** A call of a route. */
export interface SessionRequest extends RequestOptions {
  path: string;
  /** The path with its placeholders. It is used in the log, because the actual path identifies the document. */
  route: string;
  method: HttpMethod;
  body?: unknown;
  type?: "application/json" | "multipart/form-data";
  query?: QueryValues;
  schema?: v.GenericSchema;
}
