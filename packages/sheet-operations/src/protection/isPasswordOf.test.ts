/*
 * Compares passwords with fixed old hashes, and with salted hashes that are computed here through
 * node:crypto, so that a second implementation confirms the result.
 */
import { createHash } from "node:crypto";
import { runToEnd } from "@zorvy/utils";
import { expect, it } from "vitest";
import { isPasswordOf } from "./isPasswordOf.ts";

// The lower-case a892 shows that the case of the hex digits doesn't matter, while that of the
// password does.
it.each([
  ["83AF", "password", true],
  ["83AF", "Password", false],
  ["a892", "Пароль1", true],
])("the old hash %s is compared with the password %s: %s", (hash, password, expected) => {
  expect(runToEnd(isPasswordOf({ password: hash }, password))).toBe(expected);
});

it.each(["SHA-512", "SHA-256", "SHA-1"])("the salted hash of a password by %s is recognized", (algorithmName) => {
  const digest = (...parts: (Buffer | string)[]) => {
    const hash = createHash(algorithmName.replace("-", ""));
    for (const part of parts) hash.update(part);
    return hash.digest();
  };
  const salt = Buffer.from("0123456789abcdef");
  // Follows the same steps as `isPasswordOf`: first the salt and the UTF-16 password, then 300
  // rounds over the last hash and the round number in four bytes.
  let hash = digest(salt, Buffer.from("Пароль1", "utf16le"));
  for (let round = 0; round < 300; round++) hash = digest(hash, Buffer.from(Uint32Array.of(round).buffer));
  const protection = {
    algorithmName,
    hashValue: hash.toString("base64"),
    saltValue: salt.toString("base64"),
    spinCount: 300,
  };
  expect(runToEnd(isPasswordOf(protection, "Пароль1"))).toBe(true);
  expect(runToEnd(isPasswordOf(protection, "пароль1"))).toBe(false);
});
