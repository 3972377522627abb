/*
 * Checks how a name leads to a field, first in bare key maps and then in declared types, and how
 * type and tag identify an element. The import without bindings has to stay, since `get` throws
 * for a type that no loaded table declares.
 */
import { expect, it } from "vitest";
import "../text.ts";
import { get, getConfigForField } from "./get.ts";
import { getEntryFromRecordByTag, getKeyFromRecordByTag } from "./getFieldFromRecordByTag.ts";
import { assertElementIdentity, ensureIdented, matchElementIdentity } from "./identity.ts";

// An exact key wins, then the local name, then the underscore form. "qix:_id" finds nothing among
// ["id"], because a local name that begins with an underscore ends the search; splitting it there
// would wrongly yield "id".
it.each<[string[], string, string | undefined]>([
  [["r", "m:r"], "m:r", "m:r"],
  [["r", "m:r"], "w:r", "r"],
  [["r", "m:r"], "r", "r"],
  [["_id"], "qix:_id", "_id"],
  [["id"], "qix:_id", undefined],
  [["paraId"], "w14_paraId", "paraId"],
  [["paraId", "w14:paraId"], "w14_paraId", "w14:paraId"],
  [["a"], "b", undefined],
])("among %j, the tag %s has the key %s", (keys, tag, key) => {
  const fields = new Map(keys.map((each) => [each, `field ${each}`]));
  expect(getKeyFromRecordByTag(fields, tag)).toBe(key);
  expect(getEntryFromRecordByTag(fields, tag)).toEqual(key && [key, `field ${key}`]);
  expect(getKeyFromRecordByTag(undefined, tag)).toBeUndefined();
});

// "r" gives `undefined` because paragraph runs are repeatable, and the lookup doesn't search
// `children`.
it("finds the field of a member", () => {
  expect(getConfigForField(get("w:CT_P"), "w:pPr")).toMatchObject({ target: "w:CT_PPr" });
  expect(getConfigForField(get("w:CT_P"), "w14:paraId")).toMatchObject({ kinds: ["string"] });
  expect(getConfigForField(get("w:CT_Text"), "content")).toMatchObject({ kinds: ["rawString"] });
  expect(getConfigForField(get("w:CT_P"), "r")).toBeUndefined();
});

it("reports the expected and the actual type and tag of an element", () => {
  const element = ensureIdented({}, get("w:CT_P"), "p");
  expect(matchElementIdentity(element, get("w:CT_P"), "p")).toBe(true);
  expect(() => assertElementIdentity(element, get("w:CT_Tbl"), "tbl")).toThrow(
    "Expected: (tag: tbl, type: w:CT_Tbl), received: (tag: p, type: w:CT_P)",
  );
});
