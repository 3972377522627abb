import { once } from "node:events";
import { readFileSync } from "node:fs";
import { createServer, type Server } from "node:https";
import type { AddressInfo } from "node:net";
import { buffer } from "node:stream/consumers";
import type Provider from "oidc-provider";
import type { KoaContextWithOIDC as Context, InteractionResults } from "oidc-provider";
import { accountPages, avatar } from "./accountPages.ts";

/** What a path answers instead: nothing at all, a file, an error's status, or the address of another place. */
export type Fault = "silence" | "file" | number | `${string}:${string}`;

const CLIENT_ID = "test-client";
const RESOURCE = "https://resource.invalid";
const VISIT_COOKIE = "visit";
const YEAR = 365 * 24 * 60 * 60;

/**
 * An account service on this machine: with a page to sign in on, tokens, profiles and pictures, and an organisation
 * that signs its people on. It needs a process that was started with the certificate of tests.
 *
 *     const service = await TestAccountService.start();
 *     withBuildValues(config, { deployment: "saas", auth: { public: service.address } });
 */
export class TestAccountService {
  readonly password = "secret";
  /** Who signs in, as the service tells clients. */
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
  /** How long new tokens last, in seconds. */
  tokenLifetime = YEAR;
  /** By the first part of a path, as "/token". */
  readonly faults = new Map<string, Fault>();
  /** What has been asked, oldest first, as "POST /token". */
  readonly requests: string[] = [];
  /** Every token, code, verifier and cookie there has been. */
  readonly secrets = new Set<string>();
  readonly #certificate = readFileSync(process.env.NODE_EXTRA_CA_CERTS!, "utf8");
  readonly #server: Server;
  #provider!: Provider;

  private constructor() {
    this.#server = createServer({ key: this.#certificate, cert: this.#certificate });
  }

  /** A fixed port keeps what clients know of the service from one start to the next. */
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

  /** As a build names it. */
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

  /** Makes all tokens void that there have been. */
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
    // Standards want another form for the addresses of applications than that of our scheme.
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
    else if (start === "/get-lmpic") Object.assign(context, { type: "svg", body: avatar });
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

  /** Stands at another origin, as the page of a real organisation does. */
  #organisationPage(isSaml: boolean, id: string): string {
    const page = new URL(`https://localhost:${this.#port}/organisation`);
    const [name, path] = isSaml ? ["RelayState", "commit"] : ["retpath", "oidc_commit"];
    page.searchParams.set(name, `${this.origin}/auth/sso/${path}?id=${id}`);
    return page.href;
  }

  /** Ends a visit to the pages. The browser may be another than the one that began it. */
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

  /** The product's account service differs in details from the standards. */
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

async function fail(context: Context, fault: Fault): Promise<void> {
  if (fault === "silence") await new Promise(() => {});
  else if (fault === "file") {
    context.attachment("file.bin");
    context.body = "file";
  } else if (typeof fault === "number") context.status = fault;
  else context.redirect(fault);
}
