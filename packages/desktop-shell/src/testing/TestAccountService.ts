import { once } from "node:events";
import { readFileSync } from "node:fs";
import { createServer, type Server } from "node:https";
import type { AddressInfo } from "node:net";
import { buffer } from "node:stream/consumers";
import type Provider from "oidc-provider";
import type { KoaContextWithOIDC as Context, InteractionResults } from "oidc-provider";
import { accountPages, testAvatar } from "./accountPages.ts";

/**
 * What a path returns instead of its normal response: nothing, a file, an error status, or a redirect to an address.
 */
export type ServiceFault = "silence" | "file" | number | `${string}:${string}`;

const CLIENT_ID = "test-client";
const RESOURCE = "https://resource.invalid";
const VISIT_COOKIE = "visit";
const YEAR = 365 * 24 * 60 * 60;

/**
 * A local account service for tests: with a sign-in page, tokens, profiles and pictures, and an organisation's sign-on.
 * The process must have been started with the certificate for tests.
 *
 *     const service = await TestAccountService.start();
 *     withBuildValues(config, { deployment: "saas", auth: { public: service.address } });
 */
export class TestAccountService {
  readonly password = "secret";
  /** The account that signs in. */
  account = {
    id: "1001",
    login: "anna",
    client_id: CLIENT_ID,
    psuid: "1.1001",
    default_email: "anna@example.org",
    real_name: "Анна Иванова",
    is_avatar_empty: false,
    default_avatar_id: "0/anna-1",
  };
  /** The lifetime of new tokens, in seconds. */
  tokenLifetime = YEAR;
  /** By the first part of a path, such as "/token". */
  readonly faults = new Map<string, ServiceFault>();
  /** All received requests, oldest first, such as "POST /token". */
  readonly requests: string[] = [];
  /** All tokens, codes, verifiers and cookies that were used. */
  readonly secrets = new Set<string>();
  readonly #certificate = readFileSync(process.env.NODE_EXTRA_CA_CERTS!, "utf8");
  readonly #server: Server;
  #provider!: Provider;

  private constructor() {
    this.#server = createServer({ key: this.#certificate, cert: this.#certificate });
  }

  /** With a fixed port, clients recognise the service after a restart. */
  static async start(port = 0): Promise<TestAccountService> {
    const service = new TestAccountService();
    await once(service.#server.listen(port, "127.0.0.1"), "listening");
    service.#provider = await service.#createProvider();
    service.#server.on("request", service.#provider.callback());
    return service;
  }

  get origin(): string {
    return `https://127.0.0.1:${this.#port}`;
  }

  /** The addresses and client id of this service, for the configuration of a build that signs in there. */
  get address() {
    const { origin } = this;
    return {
      clientId: CLIENT_ID,
      oauthOrigin: origin,
      idoraOrigin: origin,
      userInfoOrigin: origin,
      cloudApiOrigin: origin,
      avatarOrigin: origin,
      ssoOrigin: origin,
    };
  }

  /** Revokes all tokens. */
  async revokeTokens(): Promise<void> {
    for (const secret of this.secrets) await (await this.#provider.AccessToken.find(secret))?.destroy();
  }

  close(): void {
    this.#server.close();
    this.#server.closeAllConnections();
  }

  get #port(): number {
    return (this.#server.address() as AddressInfo).port;
  }

  async #createProvider(): Promise<Provider> {
    const { default: Provider } = await import("oidc-provider");
    const provider = new Provider(this.origin, {
      clients: [
        {
          client_id: CLIENT_ID,
          redirect_uris: ["zorvy://authorization/"],
          token_endpoint_auth_method: "none",
          grant_types: ["authorization_code"],
          response_types: ["code"],
        },
      ],
      routes: { authorization: "/authorize", token: "/token" },
      cookies: { keys: ["cookies of tests"], names: { resume: VISIT_COOKIE } },
      pkce: { methods: ["S256"], required: () => true },
      ttl: { AccessToken: () => this.tokenLifetime, Interaction: 3600, Session: YEAR, Grant: YEAR },
      interactions: { url: (_, { uid }) => `/login/${uid}` },
      findAccount: (_, accountId) => ({ accountId, claims: () => ({ sub: accountId }) }),
      loadExistingGrant: async ({ oidc }) => {
        const grant = new provider.Grant({ clientId: CLIENT_ID, accountId: oidc.session!.accountId });
        grant.addResourceScope(RESOURCE, oidc.params!.scope as string);
        await grant.save();
        return grant;
      },
      renderError: (context, { error, error_description }) => {
        context.type = "html";
        context.body = accountPages.problem(`${error}: ${error_description}`);
      },
      features: {
        devInteractions: { enabled: false },
        resourceIndicators: {
          defaultResource: () => RESOURCE,
          getResourceServerInfo: ({ oidc }) => ({ scope: oidc.params!.scope as string }),
        },
      },
    });
    // The library would refuse the redirect address, because its URL scheme doesn't follow the standard's
    // recommendation.
    (provider.Client as any).Schema.prototype.invalidate = () => {};
    provider.use((context, next) => this.#answer(context as Context, next));
    return provider;
  }

  async #answer(context: Context, next: () => Promise<void>): Promise<void> {
    const { path, method, query } = context;
    this.requests.push(`${method} ${path}`);
    const [start = "", id = ""] = path.split(/(?=\/)/);
    const fault = this.faults.get(start);
    if (fault !== undefined) return fail(context, fault);
    if (start === "/login") await (method === "POST" ? this.#signIn(context, id.slice(1)) : this.#showForm(context));
    else if (start === "/info") await this.#tellProfile(context);
    else if (start === "/get-lmpic") Object.assign(context, { type: "svg", body: testAvatar });
    else if (start === "/organisation")
      context.body = accountPages.organisation(String(query.RelayState ?? query.retpath));
    else if (start === "/auth")
      await this.#finish(context, String(query.id), { login: { accountId: this.account.id } });
    else {
      await next();
      this.#adapt(context);
    }
    this.#noteSecrets(context);
  }

  #showForm(context: Context): void {
    context.body = accountPages.login(this.account.default_email);
  }

  async #signIn(context: Context, id: string): Promise<void> {
    const answers = new URLSearchParams((await buffer(context.req)).toString());
    const protocol = /@(saml|oidc)\./.exec(answers.get("login") ?? "")?.[1];
    if (answers.has("deny")) await this.#finish(context, id, { error: "access_denied" });
    else if (protocol) context.redirect(this.#organisationPage(protocol === "saml", id));
    else if (answers.get("password") === this.password) {
      await this.#finish(context, id, { login: { accountId: this.account.id } });
    } else context.body = accountPages.login(answers.get("login") ?? "", "Неверный пароль");
  }

  /** Uses another origin, like the page of a real organisation. */
  #organisationPage(isSaml: boolean, id: string): string {
    const page = new URL(`https://localhost:${this.#port}/organisation`);
    const [name, path] = isSaml ? ["RelayState", "commit"] : ["retpath", "oidc_commit"];
    page.searchParams.set(name, `${this.origin}/auth/sso/${path}?id=${id}`);
    return page.href;
  }

  /** Completes a sign-in. It may have been started in another browser. */
  async #finish(context: Context, id: string, result: InteractionResults): Promise<void> {
    const visit = await this.#provider.Interaction.find(id);
    if (!visit) return context.throw(404);
    visit.result = result;
    await visit.save(3600);
    context.cookies.set(VISIT_COOKIE, id, { path: new URL(visit.returnTo).pathname });
    context.redirect(visit.returnTo);
  }

  async #tellProfile(context: Context): Promise<void> {
    const token = /^OAuth (\S+)$/.exec(context.get("Authorization"))?.[1];
    const isValid = token && (await this.#provider.AccessToken.find(token));
    if (isValid) context.body = this.account;
    else context.status = 401;
  }

  /** The product's account service differs from the standard in some details. */
  #adapt(context: Context): void {
    const body = context.body as { token_type?: string } | undefined;
    if (body?.token_type) context.body = { ...body, token_type: body.token_type.toLowerCase() };
    const location = context.response.get("Location");
    if (!location.startsWith("zorvy:")) return;
    const callback = new URL(location);
    callback.searchParams.delete("iss");
    context.set("Location", callback.href);
  }

  #noteSecrets({ body, response, oidc }: Context): void {
    const cookies = [response.get("Set-Cookie")].flat().map((cookie) => /=([^;]*)/.exec(cookie)?.[1]);
    const code = /[?&]code=([^&]+)/.exec(response.get("Location"))?.[1];
    const token = (body as { access_token?: string } | undefined)?.access_token;
    const verifier = oidc?.body?.code_verifier as string | undefined;
    for (const secret of [...cookies, code, token, verifier]) if (secret) this.secrets.add(secret);
  }
}

async function fail(context: Context, fault: ServiceFault): Promise<void> {
  if (fault === "silence") await new Promise(() => {});
  else if (fault === "file") {
    context.attachment("file.bin");
    context.body = "file";
  } else if (typeof fault === "number") context.status = fault;
  else context.redirect(fault);
}
