import { err, ok, type Success, VError } from "@zorvy/utils";
import { type GenericSchema, type InferOutput, safeParse, undefined_ } from "valibot";
import type { Answer, ChannelAdapter } from "../peer/ChannelAdapter.ts";

/** Which process answers an endpoint: the main process, the page, or each the other's requests. */
export type EndpointSide = "main" | "renderer" | "both";

/** Answers requests with `ok` and what was asked for, or with `fail` and a short text for the page. */
export type EndpointHandler<Request, Response> = (
  payload: Request,
  ok: [Response] extends [undefined] ? () => Success<undefined> : (payload: Response) => Success<Response>,
  fail: (reason?: string) => Answer<never>,
) => Answer<Response> | Promise<Answer<Response>>;

/** What travels through an endpoint. Nothing does where a schema is left out. */
export interface EndpointPayloads<Request extends GenericSchema, Response extends GenericSchema> {
  request?: Request;
  response?: Response;
  /** How a request that the schema refuses is answered, where callers rely on a certain text. */
  refusal?: string | ((payload: unknown) => string);
}

/**
 * A question that one process can ask another, bound to one window.
 *
 * Both ends check what they receive: a payload that isn't what the endpoint says never reaches a handler or a caller.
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

  /** Resolves to the other side's answer. Rejects only when the channel closes or the endpoint's time limit is over. */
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

  /** Withdraws the whole table that the endpoint belongs to. */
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

/** Describes an endpoint once for both processes: its channel, who answers it, and what its payloads look like. */
export function defineEndpoint<Request extends GenericSchema = Nothing, Response extends GenericSchema = Nothing>(
  endpoint: string,
  handledBy: EndpointSide,
  payloads: EndpointPayloads<Request, Response> = {},
): Endpoint<InferOutput<Request>, InferOutput<Response>> {
  return new Endpoint(endpoint, handledBy, payloads);
}
