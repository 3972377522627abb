import { logger } from "@zorvy/signals";
import type { Typed, TypedElement } from "@zorvy/xsd-types";

/** The hashes of ignored words, by the names of their bookmarks. */
export type IgnoredWords = Map<string, string>;

/** Reads the ignored words from the part with the proofing results of other programs. */
export function readIgnoredWords({ observations }: Typed<"int2:CT_Intelligence">): IgnoredWords {
  const words: IgnoredWords = new Map();
  for (const bookmark of bookmarksOf(observations)) {
    const fault = findEntryError(bookmark);
    if (fault) logger.warn(`Expected intelligence bookmark ${bookmark.bookmarkName} to have ${fault}`, "model");
    else words.set(bookmark.bookmarkName!, bookmark.hashCode!);
  }
  return words;
}

/** Returns why an entry isn't an ignored word, or `undefined` if it is one. */
function findEntryError({ hashCode, children }: Typed<"int2:CT_Bookmark">): string | undefined {
  if (!hashCode) return "hashCode, received no one";
  const states: readonly TypedElement[] = children ?? [];
  if (states.length !== 1) return `exactly one state, received ${states.length}`;
  const [{ type, value }] = states as [TypedElement];
  if (type !== "spell") return `state.type = 'spell', received ${type}`;
  return value === "Rejected" ? undefined : `state.value = 'Rejected', received ${value}`;
}

/** Adds ignored words to the part with proofing results, or creates it. Existing entries are kept. */
export function writeIgnoredWords(
  words: IgnoredWords,
  part: Typed<"int2:CT_Intelligence"> = { __type: "int2:CT_Intelligence", __tag: "intelligence" },
): Typed<"int2:CT_Intelligence"> {
  const { observations } = part;
  const known = new Set(bookmarksOf(observations).map(({ bookmarkName }) => bookmarkName));
  const added = [...words].filter(([name]) => !known.has(name));
  if (!added.length) return part;
  const children = [
    ...(observations?.children ?? []),
    ...added.map(([name, hashCode]) => ({
      __type: "int2:CT_Bookmark" as const,
      __tag: "bookmark",
      id: name,
      bookmarkName: name,
      hashCode,
      children: [{ __type: "int2:CT_State" as const, __tag: "state", type: "spell", value: "Rejected" }],
    })),
  ];
  return {
    ...part,
    observations: { __type: "int2:CT_Observations", __tag: "observations", ...observations, children },
  };
}

function bookmarksOf(observations: Typed<"int2:CT_Observations"> | undefined): Typed<"int2:CT_Bookmark">[] {
  const elements: TypedElement[] = observations?.children ?? [];
  return elements.filter(({ __type }) => __type === "int2:CT_Bookmark") as Typed<"int2:CT_Bookmark">[];
}
