import { err, ok, type Success, VError } from "@zorvy/utils";
import { type GenericSchema, type InferOutput, safeParse, undefined_ } from "valibot";
import type { Answer, ChannelAdapter } from "../peer/ChannelAdapter.ts";

/**
 * The process that handles the requests of an endpoint. With "both", each process handles the requests of the other.
 */
export type EndpointSide = "main" | "renderer" | "both";

/** Handles requests. Returns `ok` with the response, or `fail` with a short reason for the renderer. */
export type EndpointHandler<Request, Response> = (
  payload: Request,
  ok: [Response] extends [undefined] ? () => Success<undefined> : (payload: Response) => Success<Response>,
  fail: (reason?: string) => Answer<never>,
) => Answer<Response> | Promise<Answer<Response>>;

/** The schemas of an endpoint's request and response. A missing schema means that there is no payload. */
export interface EndpointPayloads<Request extends GenericSchema, Response extends GenericSchema> {
  request?: Request;
  response?: Response;
  /** The reason returned for an invalid request, if callers depend on its text. */
  refusal?: string | ((payload: unknown) => string);
}

/**
 * A type of request between the main process and a window, bound to one window.
 *
 * Both sides validate what they receive, so invalid payloads never reach a handler or a caller.
 */
export class Endpoint<Request = unknown, Response = unknown> {
  readonly endpoint: string;
  readonly handledBy: EndpointSide;
  readonly #payloads: EndpointPayloads<GenericSchema, GenericSchema>;
  #adapter: ChannelAdapter | undefined;

  constructor(endpoint: string, handledBy: EndpointSide, payloads: EndpointPayloads<GenericSchema, GenericSchema>) {
    this.endpoint = endpoint;
    this.handledBy = handledBy;
    this.#payloads = payloads;
  }

  setAdapter(adapter: ChannelAdapter): void {
    this.#adapter = adapter;
  }

  /** Resolves to the response. Rejects only if the channel closes or the endpoint's time limit expires. */
  ask(...[payload]: undefined extends Request ? [payload?: Request] : [payload: Request]): Promise<Answer<Response>> {
    return this.#adapterFor("ask")
      .ask(this.endpoint, payload)
      .then((answer) => {
        if (!answer.ok) return answer;
        const response = safeParse(this.#payloads.response ?? nothing, answer.payload);
        return response.success ? ok(response.output as Response) : err(`Unusable answer of ${this.endpoint}`);
      });
  }

  /** Returns the function that removes the handler. */
  handle(handler: EndpointHandler<Request, Response>): () => void {
    const { request = nothing, refusal = `Unusable request for ${this.endpoint}` } = this.#payloads;
    return this.#adapterFor("handle").handle(this.endpoint, (payload) => {
      const parsed = safeParse(request, payload);
      if (parsed.success)
        return handler(parsed.output as Request, ok as any, err as (reason?: string) => Answer<never>);
      return err(typeof refusal === "string" ? refusal : refusal(payload));
    });
  }

  /** Destroys the whole table that the endpoint belongs to. */
  destroy(): void {
    this.#adapterFor("destroy").destroy();
  }

  #adapterFor(use: string): ChannelAdapter {
    if (!this.#adapter) throw new VError(`Adapter is not initialized! Cannot use ${use}`);
    return this.#adapter;
  }
}

const nothing = undefined_();
type Nothing = typeof nothing;

/** Defines an endpoint for both processes: its channel, which side handles it, and the schemas of its payloads. */
export function defineEndpoint<Request extends GenericSchema = Nothing, Response extends GenericSchema = Nothing>(
  endpoint: string,
  handledBy: EndpointSide,
  payloads: EndpointPayloads<Request, Response> = {},
): Endpoint<InferOutput<Request>, InferOutput<Response>> {
  return new Endpoint(endpoint, handledBy, payloads);
}
