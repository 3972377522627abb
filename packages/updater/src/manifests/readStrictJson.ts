import { createScanner } from "jsonc-parser";
import { ManifestError } from "./ManifestError.ts";

const MAX_DEPTH = 64;

/**
 * Parses JSON that all parsers interpret alike: without duplicate names, deep nesting and lone surrogates. Throws a
 * `ManifestError`.
 */
export function readStrictJson(text: string): unknown {
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    throw new ManifestError("INVALID_JSON");
  }
  const { hasDuplicateName, depth, hasLoneSurrogate } = inspect(text);
  if (hasDuplicateName) throw new ManifestError("DUPLICATE_JSON_KEY");
  if (depth > MAX_DEPTH) throw new ManifestError("JSON_TOO_DEEP", { maxDepth: MAX_DEPTH });
  if (hasLoneSurrogate) throw new ManifestError("INVALID_JSON", { reason: "loneSurrogate" });
  return value;
}

/** Checks the tokens of valid JSON. The first character of a token determines its type. */
function inspect(text: string) {
  const found = { hasDuplicateName: false, depth: 0, hasLoneSurrogate: false };
  const scanner = createScanner(text, true);
  /** The member names found so far in each open object. Arrays have an empty set. */
  const open: Set<string>[] = [];
  let latestText = "";
  for (scanner.scan(); scanner.getTokenLength(); scanner.scan()) {
    switch (text[scanner.getTokenOffset()]) {
      case "{":
      case "[":
        found.depth = Math.max(found.depth, open.push(new Set()));
        break;
      case "}":
      case "]":
        open.pop();
        break;
      case '"':
        latestText = scanner.getTokenValue();
        found.hasLoneSurrogate ||= !latestText.isWellFormed();
        break;
      case ":": {
        const names = open.at(-1)!;
        found.hasDuplicateName ||= names.has(latestText);
        names.add(latestText);
      }
    }
  }
  return found;
}
