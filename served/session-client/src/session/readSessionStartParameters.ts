import { VError } from "@zorvy/utils";
import * as v from "valibot";
import { reconnectResponse, type SessionRecord, sessionRecord } from "../routes/responses.ts";

/** The parameters that the server has written into the address of a web page. */
export interface SessionStartParameters {
  readonly token: string;
  readonly session: SessionRecord | undefined;
  readonly resourceType: string | undefined;
  readonly accessTokenTtl: number;
  readonly requestPath: string | undefined;
  readonly mode: string | undefined;
  readonly resourceUrl: string | undefined;
  readonly uiLocale: string | undefined;
  readonly regionalSettings: string | undefined;
}

/** Parses the query of the web page's address. Throws if the session in it is malformed. */
export function readSessionStartParameters(query = location.search): SessionStartParameters {
  const parameters = new URLSearchParams(query);
  const read = (name: string) => parameters.get(name) ?? undefined;
  const session = read("json");
  return {
    token: read("token") ?? "",
    session: session ? readSession(session) : undefined,
    resourceType: read("type"),
    accessTokenTtl: Number(read("ttl") ?? 0),
    requestPath: read("request-path"),
    mode: read("mode"),
    resourceUrl: read("resource-url"),
    uiLocale: read("ui"),
    regionalSettings: read("rs"),
  };
}

/** Returns the query that makes a reloaded web page join this session again. */
export function formatSessionStartQuery({ session, ...parameters }: SessionStartParameters): string {
  const query = new URLSearchParams({
    token: parameters.token,
    json: JSON.stringify(session),
    ttl: String(parameters.accessTokenTtl),
  });
  const others = {
    type: parameters.resourceType,
    "request-path": parameters.requestPath,
    "resource-url": parameters.resourceUrl,
  };
  for (const [name, value] of Object.entries(others)) if (value !== undefined) query.set(name, value);
  return `?${query}`;
}

/** Returns the parameters for switching to the session of another document. `answer` is the server's response. */
export function parseSwitchResponse(answer: unknown, resourceUrl: string): SessionStartParameters {
  const { success, output } = v.safeParse(reconnectResponse, answer);
  if (!success) throw new VError("The new session is incomplete");
  const { join, token, ttl, requestPath } = output;
  return {
    token,
    session: join,
    resourceType: "DOCUMENT",
    accessTokenTtl: ttl,
    requestPath,
    mode: undefined,
    resourceUrl,
    uiLocale: undefined,
    regionalSettings: undefined,
  };
}

function readSession(text: string): SessionRecord {
  const { success, output } = v.safeParse(sessionRecord, JSON.parse(text));
  if (!success) throw new VError("The session in the page's address is incomplete");
  return output;
}
