import { isPlainObject } from "@zorvy/utils";
import * as v from "valibot";
import type { UpdaterConfig } from "../config/UpdaterConfig.ts";
import { ARCHITECTURES, PLATFORMS, type TargetSystem, type UpdateChannel } from "../values.ts";
import { ManifestError } from "./ManifestError.ts";

/** The updater, channel and system that a manifest must match. */
export interface ManifestContext {
  updater: UpdaterConfig;
  channel: UpdateChannel;
  target: TargetSystem;
}

export const MAX_CHANNEL_MANIFEST_BYTES = 64 * 1024;
export const MAX_RELEASE_MANIFEST_BYTES = 256 * 1024;
export const MAX_ARTIFACT_BYTES = 8 * 1024 ** 3;

export const text = v.pipe(v.string(), v.minLength(1), v.maxLength(2048));
/** An object whose members are validated later. */
export const unvalidatedObject = v.custom<Record<string, unknown>>(isPlainObject);

/** The common fields of both kinds of manifests. */
export const commonFields = {
  specVersion: v.literal("1.0"),
  edition: text,
  platform: v.picklist(PLATFORMS),
  arch: v.picklist(ARCHITECTURES),
};

/** Validates the fields of a schema and ignores all others. Throws a `ManifestError` with this scope. */
export function readFields<const Schema extends v.GenericSchema>(
  schema: Schema,
  value: unknown,
  scope: string,
): v.InferOutput<Schema> {
  const parsed = v.safeParse(schema, value);
  if (!parsed.success) throw new ManifestError("INVALID_SCHEMA", { scope });
  return parsed.output;
}

export function isSameTarget(a: TargetSystem, b: TargetSystem): boolean {
  return a.platform === b.platform && a.arch === b.arch;
}
