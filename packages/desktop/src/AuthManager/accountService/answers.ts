/*
 * Describes with valibot what the account service may answer to a token request, a refused one and
 * a profile request. OAuthClient parses each body with these schemas before it uses a member.
 */
import * as v from "valibot";

// Responses must have exactly the agreed members: additional ones mean another service or another version.

const text = (limit: number) => v.pipe(v.string(), v.minLength(1), v.maxLength(limit));
/**
 * May be empty, unlike text, because toProfile skips empty names.
 */
const name = v.optional(v.pipe(v.string(), v.maxLength(1024)));

export const tokenResponse = v.strictObject({
  token_type: v.literal("bearer"),
  access_token: text(8192),
  expires_in: v.optional(v.pipe(v.number(), v.safeInteger(), v.minValue(1))),
  refresh_token: v.optional(text(8192)),
  scope: v.optional(text(1024)),
});

/**
 * An extra member makes the match fail, and the refusal is then reported by its status alone.
 */
export const oauthError = v.strictObject({
  error: text(1024),
  error_description: v.optional(v.pipe(v.string(), v.maxLength(4096))),
});

/**
 * The avatar id consists of segments joined by single slashes: "0/1-2" matches, "../1" doesn't.
 */
export const userInfoResponse = v.strictObject({
  id: text(1024),
  login: text(1024),
  client_id: text(1024),
  psuid: text(1024),
  default_email: text(320),
  emails: v.optional(v.pipe(v.array(text(320)), v.maxLength(32))),
  old_social_login: v.optional(text(1024)),
  first_name: name,
  last_name: name,
  display_name: name,
  real_name: name,
  sex: v.optional(v.nullable(v.picklist(["male", "female"]))),
  is_avatar_empty: v.optional(v.boolean()),
  default_avatar_id: v.optional(v.pipe(v.string(), v.regex(/^[\w-]+(?:\/[\w-]+)*$/))),
  birthday: v.optional(v.nullable(v.pipe(v.string(), v.regex(/^\d{4}-\d{2}-\d{2}$/)))),
  default_phone: v.optional(v.strictObject({ id: v.pipe(v.number(), v.integer()), number: text(1024) })),
});
export type UserInfoResponse = v.InferOutput<typeof userInfoResponse>;
