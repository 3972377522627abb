import type { AnswerFormat, AnswerOf, ArgumentsOf, Route, RouteInput } from "../routes/Route.ts";
import { routes } from "../routes/routes.ts";
import { describeRequest } from "./describeRequest.ts";
import { RequestSender, type SessionClientOptions } from "./RequestSender.ts";
import type { RequestOptions } from "./SessionRequest.ts";

type Operation<Inputs extends readonly RouteInput[], Answer> = <Format extends AnswerFormat | undefined = undefined>(
  ...args: [...ArgumentsOf<Inputs>, options?: RequestOptions<Format>]
) => Promise<AnswerOf<Format extends AnswerFormat ? Format : Answer>>;

type Operations<Group> = {
  readonly [Name in keyof Group]: Group[Name] extends Route<infer Inputs, infer Answer>
    ? Operation<Inputs, Answer>
    : never;
};

/**
 * What a session's server can be asked, one operation for each route: `client.session.getBundles(requestPath, { … })`.
 * They fail with a `NetworkError`, whose class says whether to try again. An answer that is empty or no JSON reads as
 * `undefined`.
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

/** The options with the page's own origin as their server, unless they name one. */
export function sessionClientOptions(options: Partial<SessionClientOptions>): SessionClientOptions {
  return { ...options, baseUrl: options.baseUrl ?? location.origin };
}
