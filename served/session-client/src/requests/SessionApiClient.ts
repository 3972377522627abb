import type { ArgumentsOf, ResponseFormat, ResponseOf, Route, RouteInput } from "../routes/Route.ts";
import { routes } from "../routes/routes.ts";
import { describeRequest } from "./describeRequest.ts";
import { RequestSender, type SessionClientOptions } from "./RequestSender.ts";
import type { RequestOptions } from "./SessionRequest.ts";

type Operation<Inputs extends readonly RouteInput[], Answer> = <Format extends ResponseFormat | undefined = undefined>(
  ...args: [...ArgumentsOf<Inputs>, options?: RequestOptions<Format>]
) => Promise<ResponseOf<Format extends ResponseFormat ? Format : Answer>>;

type Operations<Group> = {
  readonly [Name in keyof Group]: Group[Name] extends Route<infer Inputs, infer Answer>
    ? Operation<Inputs, Answer>
    : never;
};

/**
 * The client for a session's server, with a method for each route, such as `client.session.getBundles(requestPath, { …
 * })`. The methods reject with a `NetworkError`, whose subclass tells whether to retry. They return `undefined` if the
 * response is empty or isn't JSON.
 */
export type SessionApiClient = { readonly [Group in keyof typeof routes]: Operations<(typeof routes)[Group]> };

export function createSessionApiClient(options: SessionClientOptions): SessionApiClient {
  const sender = new RequestSender(options);
  const operationsOf = (group: Readonly<Record<string, Route>>) =>
    Object.fromEntries(
      Object.entries(group).map(([name, route]) => [
        name,
        async (...args: unknown[]) => sender.send(describeRequest(route, args)),
      ]),
    );
  return Object.fromEntries(
    Object.entries(routes).map(([name, group]) => [name, operationsOf(group)]),
  ) as unknown as SessionApiClient;
}

/** Completes the options with the origin of the web page as `baseUrl`. */
export function sessionClientOptions(options: Partial<SessionClientOptions>): SessionClientOptions {
  return { ...options, baseUrl: options.baseUrl ?? location.origin };
}
