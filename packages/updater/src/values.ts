/** Validation rules that the updater's documents share. */
import { isCanonicalVersion } from "@zorvy/utils";
import * as v from "valibot";

/**
 * The version check runs only after the value is known to be a string.
 */
export const versionSchema = v.pipe(v.string(), v.check(isCanonicalVersion, "Not a version of three numbers"));
/** SHA-256 in lowercase hexadecimal. */
export const digestSchema = v.pipe(v.string(), v.regex(/^[\da-f]{64}$/));
/**
 * The UUID layout of 8-4-4-4-12 digits, in lowercase only, so one id can't appear in two
 * spellings.
 */
export const operationIdSchema = v.pipe(v.string(), v.regex(/^[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}$/));
/** Also used for times in milliseconds since 1970. */
export const countSchema = v.pipe(v.number(), v.safeInteger(), v.minValue(0));
/**
 * Safe integers end at 2^53 - 1, beyond which neighbouring whole numbers can't be told apart.
 */
export const positiveCountSchema = v.pipe(v.number(), v.safeInteger(), v.minValue(1));
/**
 * At most 128 characters, without slashes and not starting with a dot, so neither ".." nor a
 * nested path passes.
 */
export const cacheKeySchema = v.pipe(v.string(), v.regex(/^[A-Za-z\d][\w.-]{0,127}$/));

/**
 * `as const` keeps the literal values, so each list serves both for checks at run time and as the
 * source of its union type below.
 */
export const EDITIONS = ["public", "testing"] as const;
export const PLATFORMS = ["windows", "macos", "debian", "rpm", "astra"] as const;
export const ARCHITECTURES = ["x64", "universal"] as const;
export const CHANNELS = ["stable", "beta", "nightly"] as const;
export const INSTALLER_KINDS = ["msi", "pkg", "deb", "rpm"] as const;

export type Edition = (typeof EDITIONS)[number];
export type Platform = (typeof PLATFORMS)[number];
export type UpdateChannel = (typeof CHANNELS)[number];
export type InstallerKind = (typeof INSTALLER_KINDS)[number];

/** The installer format of each platform. */
export const installerKindOf: Readonly<Record<Platform, InstallerKind>> = {
  windows: "msi",
  macos: "pkg",
  debian: "deb",
  rpm: "rpm",
  astra: "deb",
};

/** The kind of system that an installer is made for. */
export const targetSystemSchema = v.pipe(
  v.strictObject({ platform: v.picklist(PLATFORMS), arch: v.picklist(ARCHITECTURES) }),
  v.check(
    ({ platform, arch }) => (platform === "macos") === (arch === "universal"),
    "Not an architecture of the platform",
  ),
);
export type TargetSystem = v.InferOutput<typeof targetSystemSchema>;
