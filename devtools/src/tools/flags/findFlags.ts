import { fuzzyFilter } from "@zorvy/design-system";

/** The parts of a key such as "ZRV-10836.frames". A key such as "FORCE_B2B" has only a name. */
interface Flag {
  key: string;
  ticket: string;
  /** The ticket's project, and its number there. */
  queue: string;
  index: number;
  name: string;
}

const KEY = /^(?:(([A-Z][A-Z\d]*)-(\d+))(?:\.|$))?([\w-]*)$/i;

/** Returns the keys that match a query, the best match first. For an empty query, returns all, sorted by ticket. */
export function findFlags(keys: readonly string[], query: string): string[] {
  const flags = keys.map(readFlag).sort(compareFlags);
  const find = (selector: (flag: Flag) => string, text: string) =>
    fuzzyFilter(flags, { selector, typoSearch: true })(text);
  const wanted = query.trim().toLowerCase();
  const [, ticket, , , name] = KEY.exec(wanted) ?? [];
  const found = [
    flags.filter(({ key }) => key.toLowerCase() === wanted),
    name ? flags.filter((flag) => flag.name.toLowerCase() === name) : [],
    find(({ key }) => key, wanted),
    name ? find((flag) => flag.name, name) : [],
    ticket ? find((flag) => flag.ticket, ticket) : [],
  ];
  return [...new Set(found.flat().map(({ key }) => key))];
}

function compareFlags(first: Flag, second: Flag): number {
  return first.queue.localeCompare(second.queue) || first.index - second.index || first.name.localeCompare(second.name);
}

function readFlag(key: string): Flag {
  const [, ticket = "", queue = "", index = "0", name = key] = KEY.exec(key) ?? [];
  return { key, ticket, queue, index: Number(index), name };
}
