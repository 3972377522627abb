/*
 * Describes what a stored session must look like, so that an unknown member, an empty or overlong
 * text, or an address without https fails validation. The last check compares two members: a
 * session that expires must do so after it was verified.
 */
import * as v from "valibot";

const text = (longest: number) => v.pipe(v.string(), v.minLength(1), v.maxLength(longest));
/**
 * `canParse` comes first because `new URL` throws on a malformed address.
 */
const secureAddress = v.pipe(
  text(2048),
  v.check((address) => URL.canParse(address) && new URL(address).protocol === "https:"),
);
/** Milliseconds since 1970, within the range of a `Date`. */
const time = v.pipe(v.number(), v.integer(), v.minValue(-8.64e15), v.maxValue(8.64e15));

/** The contents of the session file. Additional members are refused. */
export const storedSession = v.pipe(
  v.strictObject({
    version: v.literal(1),
    environment: v.picklist(["production", "testing"]),
    issuer: secureAddress,
    clientId: text(1024),
    accessToken: text(8192),
    expiresAt: v.nullable(time),
    profile: v.strictObject({
      id: text(1024),
      name: text(1024),
      email: text(320),
      avatarUrl: v.optional(secureAddress),
    }),
    verifiedAt: time,
  }),
  v.check(({ expiresAt, verifiedAt }) => expiresAt === null || expiresAt > verifiedAt),
);
