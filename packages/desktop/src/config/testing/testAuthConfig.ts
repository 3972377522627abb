/*
 * A sign-in configuration that passes validateAuthConfig unchanged, so that a test can override
 * one field and attribute the refusal to it.
 */
import type { AuthConfig } from "../AuthConfig.ts";

export const testAuthConfig: AuthConfig = {
  clientId: "client",
  oauthOrigin: "https://oauth.example.org",
  idoraOrigin: "https://id.example.org",
  userInfoOrigin: "https://info.example.org",
  cloudApiOrigin: "https://api.example.org",
  avatarOrigin: "https://avatars.example.org",
  ssoOrigin: "https://sign-on.example.org",
  redirectUri: "zorvy://authorization/",
  origin: "product",
  scopes: ["login:info", "login:email"],
  environment: "production",
};
