import { logger } from "@zorvy/signals";
import type { Typed, TypedElement } from "@zorvy/xsd-types";

/** The words that the spelling checker shall ignore: their hashes, by the names of the bookmarks over them. */
export type IgnoredWords = Map<string, string>;

/** Reads them from the part that holds what programs have observed about a text. */
export function readIgnoredWords({ observations }: Typed<"int2:CT_Intelligence">): IgnoredWords {
  const words: IgnoredWords = new Map();
  for (const bookmark of bookmarksOf(observations)) {
    const { bookmarkName, hashCode } = bookmark;
    const [state, ...others] = (bookmark.children as TypedElement[] | undefined) ?? [];
    const isRejected = state?.type === "spell" && state.value === "Rejected" && !others.length;
    if (bookmarkName && hashCode && isRejected) words.set(bookmarkName, hashCode);
    else logger.warn(`The observation about ${bookmarkName} is none of a word to ignore`, "model");
  }
  return words;
}

/** Adds words to that part, or begins one. What is observed there already stays. */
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
