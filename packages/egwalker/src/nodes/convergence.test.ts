import { it } from "vitest";
import type { CollectionType } from "../sequences/createSequence.ts";
import { checkHistories } from "../testing/checkHistories.ts";

it.each<CollectionType>(["fugue-tree", "fugue-array", "yata"])(
  "a document with texts of type %s ends the same for all who write in it",
  (type) => checkHistories(type, { count: 300, timeLimit: 60_000 }),
);
